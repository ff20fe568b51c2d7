import { inTime } from '../settings/patience';

/** Painted map images, kept in the browser from one visit to the next. Whatever fails here only costs time. */

const STORE = 'img';

let opened: Promise<IDBDatabase | null> | undefined;

function openStore(): Promise<IDBDatabase> {
  return new Promise((done, fail) => {
    const request = indexedDB.open('vd-cache', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => done(request.result);
    request.onerror = () => fail(request.error);
  });
}

/** One connection serves all pictures of a visit. A store that is forbidden or doesn't answer is done without. */
function imgCacheOpen(): Promise<IDBDatabase | null> {
  opened ??= inTime(openStore()).catch(() => null);
  return opened;
}

export async function imgCacheGet(key: string): Promise<Blob | null> {
  const db = await imgCacheOpen();
  if (!db) return null;
  return new Promise((done) => {
    try {
      const request = db.transaction(STORE).objectStore(STORE).get(key);
      request.onsuccess = () => done(request.result instanceof Blob ? request.result : null);
      request.onerror = () => done(null);
    } catch {
      done(null);
    }
  });
}

export async function imgCachePut(key: string, image: Blob): Promise<void> {
  try {
    const db = await imgCacheOpen();
    db?.transaction(STORE, 'readwrite').objectStore(STORE).put(image, key);
  } catch {
    // It is painted again next time.
  }
}

/** Stores new pictures of the sky; what was painted to fit the old ones goes, all other pictures stay. */
export async function imgCacheRenew(images: Readonly<Record<string, Blob>>): Promise<void> {
  try {
    const store = (await imgCacheOpen())?.transaction(STORE, 'readwrite').objectStore(STORE);
    if (!store) return;
    const keys = store.getAllKeys();
    keys.onsuccess = () => {
      for (const key of keys.result) if (!/^(world|pic|land|shapes)-/.test(String(key))) store.delete(key);
      for (const [key, image] of Object.entries(images)) store.put(image, key);
    };
  } catch {
    // They are painted again next time.
  }
}

export async function imgCacheForget(old: (key: string) => boolean): Promise<void> {
  try {
    const store = (await imgCacheOpen())?.transaction(STORE, 'readwrite').objectStore(STORE);
    const keys = store?.getAllKeys();
    if (!store || !keys) return;
    keys.onsuccess = () => {
      for (const key of keys.result) if (old(String(key))) store.delete(key);
    };
  } catch {
    // They take up some room.
  }
}
