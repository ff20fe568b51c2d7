/**
 * Imported before everything else, which uses what an older Node doesn't have. Plain JavaScript: on a new machine nothing is
 * there yet that reads more.
 */
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
/** @type {Record<number, number>} */
const LEAST = { 20: 19, 22: 12 };
if (major < 20 || major === 21 || minor < (LEAST[major] || 0)) {
  console.error(`Vandrith needs Node 20.19 or a later 20, or 22.12 or later. This is Node ${process.versions.node}.`);
  process.exit(1);
}
