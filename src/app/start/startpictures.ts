import evening from '../../assets/start/evening.webp';
import morning from '../../assets/start/morning.webp';
import night from '../../assets/start/night.webp';

/** The game's own city behind the start screen and the loading page; `npm run sheets` draws it. */

interface StartPicture {
  /** Key of its caption. */
  readonly cap: string;
  readonly address: string;
}

export const START_PICTURES: readonly [StartPicture, ...StartPicture[]] = [
  { cap: 'intro.tagline', address: evening },
  { cap: 'intro.b7', address: morning },
  { cap: 'intro.b8', address: night },
];

/** Ends once it can be shown in one piece. */
export async function loadStartPicture({ address }: StartPicture): Promise<void> {
  await Object.assign(new Image(), { src: address }).decode();
}
