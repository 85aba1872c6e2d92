// Writes all icons of the icon package as "name<tab>path" lines, sorted by name: node icons.mjs OUTPUT
// The package is fetched once and kept in the user's cache folder.
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';

const PACKAGE = '@iconify-json/game-icons';
const VERSION = '1.2.4';

const output = process.argv[2];
const cache = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'velmor');
const kept = join(cache, `game-icons-${VERSION}.json`);

if (!existsSync(kept)) {
    mkdirSync(cache, { recursive: true });
    const folder = mkdtempSync(join(cache, 'fetch-'));
    try {
        const archive = execFileSync('npm', ['pack', '--loglevel=error', `${PACKAGE}@${VERSION}`], { cwd: folder })
            .toString().trim().split('\n').pop();
        execFileSync('tar', ['xzf', archive, 'package/icons.json'], { cwd: folder });
        renameSync(join(folder, 'package/icons.json'), kept);
    } finally {
        rmSync(folder, { recursive: true, force: true });
    }
}

const { icons } = JSON.parse(readFileSync(kept, 'utf8'));
const lines = Object.keys(icons).sort().map((name) => {
    const paths = [...icons[name].body.matchAll(/ d="([^"]+)"/g)].map((match) => match[1]);
    return `${name}\t${paths.join('')}\n`;
});
mkdirSync(dirname(output), { recursive: true });
writeFileSync(output + '.new', lines.join(''));
renameSync(output + '.new', output);
