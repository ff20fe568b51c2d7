/** What comes over the line may hang there: nobody waits for it without end. */

/** A file or a thread that has been silent for so long is done without. */
export const PATIENCE_MS = 10_000;
/** All that a room is made of takes a bad line longer. */
export const ROOM_MS = 45_000;
const RETRY_MS = 10_000;

/** Fails when it doesn't come in time; what comes later is lost on whoever has waited. */
export async function inTime<T>(coming: Promise<T>, ms = PATIENCE_MS): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error(`Nothing has come for ${ms / 1000} s.`)), ms);
  });
  try {
    return await Promise.race([coming, late]);
  } finally {
    clearTimeout(timer);
  }
}

let missed = (): void => {};

/** Hears of every file that has been asked for again in vain. */
export function onMissed(listener: () => void): void {
  missed = listener;
}

/** Asks for a file that the city can do without until it is there, however often it has to. `coming`: the first try. */
export async function insist<T>(load: () => Promise<T>, coming = load()): Promise<T> {
  for (let tries = 1; ; tries++) {
    try {
      return await coming;
    } catch (error) {
      console.warn(error);
      if (tries > 1) missed();
      await new Promise((done) => setTimeout(done, RETRY_MS));
      coming = load();
    }
  }
}
