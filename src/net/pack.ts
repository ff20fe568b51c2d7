import { changesText } from './changes';

/** How a save travels. */

/** The city in a save, as text. */
export interface SavedCity {
  /** The save's number. */
  readonly no: number;
  readonly state: string;
}

export interface Parcel {
  /** The save without the city, and without its last brace. */
  readonly head: string;
  readonly state: string;
  /** The last save that the server has stored for certain. */
  readonly known: SavedCity | null;
}

export const wholeSave = ({ head, state }: Omit<Parcel, 'known'>): string => `${head},"state":${state}}`;

/** Only what has changed since the save that the server knows, if there is one. */
function textOf(parcel: Parcel): string {
  const { head, state, known } = parcel;
  const changes = known && changesText(state, JSON.parse(known.state));
  return changes ? `${head},"since":${known.no},"changes":${changes}}` : wholeSave(parcel);
}

export const packed = (parcel: Parcel): Promise<ArrayBuffer> =>
  new Response(new Blob([textOf(parcel)]).stream().pipeThrough(new CompressionStream('gzip'))).arrayBuffer();
