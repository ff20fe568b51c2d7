import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';

/** Files of the page that get smaller by packing; pictures and sounds are packed already. */
const PACKABLE = /\.(js|css|html|txt|json|svg|glb|wasm|webmanifest)$/;
export const PACKED_ENDING = '.br';

const pack = promisify(brotliCompress);

/** Packs a built page once, as tightly as can be: each file gets its packed form beside it. */
export async function packPage(folder: string): Promise<void> {
  const names = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => PACKABLE.test(name));
  await Promise.all(
    names.map(async (name) => {
      const file = join(folder, name);
      const body = readFileSync(file);
      const packed = await pack(body, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: body.length } });
      if (packed.length < body.length) writeFileSync(file + PACKED_ENDING, packed);
    }),
  );
}
