/** Imported before everything else, which uses what an older Node doesn't have. */
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
const least = { 20: 19, 22: 12 }[major] ?? 0;
if (major < 20 || major === 21 || minor < least) {
  console.error(`Vandrith needs Node 20.19 or a later 20, or 22.12 or later. This is Node ${process.versions.node}.`);
  process.exit(1);
}
