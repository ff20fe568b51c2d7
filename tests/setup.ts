import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { memoryStorage } from '../src/settings/memorystorage';

/** Tests read English texts, also on a page that they pretend: the language is fixed while the first module loads. */
process.env['VANDRITH_LANG'] = 'en';
globalThis.localStorage = memoryStorage(new Map([['vandrith_lang', 'en']]));

/** On Windows a store can't be thrown away before its process has ended: there it stays behind among the system's temporary files. */
if (process.platform === 'win32') {
  const { rmSync } = fs;
  fs.rmSync = (path, options) => {
    try {
      rmSync(path, options);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EBUSY') throw error;
    }
  };
  syncBuiltinESMExports();
}
