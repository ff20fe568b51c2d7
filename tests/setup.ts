import { memoryStorage } from '../src/settings/memorystorage';

/** Tests read English texts: the language is fixed while the first module loads. */
globalThis.localStorage = memoryStorage(new Map([['vandrith_lang', 'en']]));
