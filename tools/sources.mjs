import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** What a machine leaves beside the sources has a dot before its name, what a merge leaves another ending. */
const MADE =
  /(^|\/)[^./][^/]*(?<!\.test)\.(m?js|ts|css|html|json|webmanifest|txt|svg|webp|png|jpe?g|glb|woff2|mp3|ogg|wav)$/;

/** @param {string} path */
function filesOf(path) {
  if (!existsSync(path)) return [];
  if (!statSync(path).isDirectory()) return [path];
  const below = readdirSync(path, { recursive: true, encoding: 'utf8' });
  return below.filter((file) => MADE.test(file)).map((file) => join(path, file));
}

/**
 * The same as long as nothing changes in these files and folders, wherever their copy lies.
 * @param {readonly string[]} paths
 */
export function fingerprint(paths) {
  const hash = createHash('sha256');
  const files = paths.flatMap(filesOf).map((file) => file.replaceAll('\\', '/'));
  for (const file of files.sort()) {
    // Copies differ in their line ends.
    hash.update(file).update(readFileSync(file, 'latin1').replaceAll('\r', ''));
  }
  return hash.digest('base64url').slice(0, 8);
}
