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
    } catch (error) {
        console.error(`The first build fetches the icons from npm. ${error.message.split('\n')[0]}`);
        process.exitCode = 1;
    } finally {
        rmSync(folder, { recursive: true, force: true });
    }
    if (process.exitCode) process.exit();
}

const { icons } = JSON.parse(readFileSync(kept, 'utf8'));
const drawn = Object.fromEntries(Object.entries(icons).map(([name, { body }]) => {
    const paths = [...body.matchAll(/ d="([^"]+)"/g)].map((match) => match[1]);
    return [name, paths.join('')];
}));
// Signs that the package has only with a ring around them.
drawn['sign-close'] = 'M79.5 144.5L367.5 432.5A46 46 0 0 0 432.5 367.5L144.5 79.5A46 46 0 0 0 79.5 144.5Z'
    + 'M367.5 79.5L79.5 367.5A46 46 0 0 0 144.5 432.5L432.5 144.5A46 46 0 0 0 367.5 79.5Z';
drawn['sign-help'] = 'M256 61c-86.2 0 -156 52.4 -156 117c0 39 78 39 78 0c0 -21.5 34.9 -39 78 -39s78 17.5 78 39s-39 19.5 -78 39a25.5 25.5 0 0 0 -6.1 4.3C217.7 241.7 217 276.7 217 295v19.5c0 21.6 17.4 39 39 39s39 -17.4 39 -39v-19.5c0 -58.5 117 -52.4 117 -117s-69.8 -117 -156 -117m0 312a39 39 0 0 0 -39 39a39 39 0 0 0 39 39a39 39 0 0 0 39 -39a39 39 0 0 0 -39 -39';
const lines = Object.keys(drawn).sort().map((name) => `${name}\t${drawn[name]}\n`);
mkdirSync(dirname(output), { recursive: true });
writeFileSync(output + '.new', lines.join(''));
renameSync(output + '.new', output);
