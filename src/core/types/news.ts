import type { Words } from '../said';
import type { OfflineReport } from './report';

/** What a lord is told: plain data that lies in his home city's record, and so goes to his next page and his other devices. */

/** Something that came into the lord's hands, or went out of them. */
export interface Gain<Text = string> {
  readonly icon: string;
  readonly text: Text;
  readonly lost?: true;
}

/** What a button of a piece of news does: an action of the interface by its name, with its value. */
export interface Way<Text = string> {
  readonly label: Text;
  readonly act: string;
  readonly v?: string;
  /** When it is too late for it, by the server's clock; a slip offers it before its card. */
  readonly until?: number;
}

/** `own`: among several lords the one who reads it. */
export type NewsRow<Text = string> = readonly [label: Text, value: Text, own?: boolean];

/** What friends and the team have sent, with what lies in it. */
export interface GiftNews {
  /** The city that has it. */
  readonly w?: 0 | 1;
  readonly from: string;
  readonly msg: string;
  relics: string[];
  gold?: number;
  h1?: number;
  h6?: number;
  chest?: number;
  freeze?: number;
  ni?: number;
  sh?: number;
  goods?: Record<string, number>;
}

/**
 * How much it is to him, and with it how he is told: an `alarm` at once, wherever he is; what he has missed at `home`, a great
 * `moment` and the `end` of something by a card in peace; a `joy` by a flag of gold; a `word` by a slip. A `note` and the `day`
 * with its rewards wait until there is nothing else, and what is `kept` until he asks for it behind the bell.
 */
export type Rank = 'alarm' | 'home' | 'moment' | 'end' | 'joy' | 'word' | 'note' | 'day' | 'kept';

export interface News<Text = string> {
  /** Names what has happened: `raid 1234`, `castle 3`. Nothing is told twice under one name. */
  readonly k: string;
  readonly rank: Rank;
  /** What has happened, in a sentence. */
  readonly text: Text;
  /** The same for a slip, which has no rows to say the rest. */
  readonly slip?: Text;
  readonly bad?: true;
  /** The city in which it has happened: 1 is that of the New Realm. Nothing for what comes from beyond both. */
  readonly w?: 0 | 1;
  /** The city that others have struck, or that a battle has brought something: read in the other one the news names it, and leads on as it does everywhere. */
  readonly hit?: 0 | 1;
  /** Until then it is news, by the server's clock. */
  readonly until?: number;
  /** The situation whose flag says the same: only where something else holds its place a slip does. */
  readonly flag?: string;
  /** Only for whoever visits another city: at home something else says it. */
  readonly abroad?: true;
  /** What it is about: a later word of the same takes its place, and what belongs to it is told with it. */
  readonly of?: string;
  /** The gold that was won or lost, or is at stake: of several the heaviest is told first. */
  readonly weight?: number;
  /** Monsters have raided his city: of several he reads how many there were, and the gold of all. */
  readonly raid?: true;
  /** Seconds that an ally has taken off his builds: of several he reads the sum. */
  readonly help?: number;
  /** It has cost him something: behind the bell it stays until he has read it there. */
  readonly loss?: true;

  // Its card

  readonly title?: Text;
  /** Its name among the pictures of the news, and what it shows: `keep 1`. */
  readonly picture?: string;
  readonly gains?: readonly Gain<Text>[];
  /** Figures and names, a line each. */
  readonly rows?: readonly NewsRow<Text>[];
  /** Shows how it came to pass. */
  readonly watch?: Way<Text>;
  /** What can be done about it. */
  readonly go?: Way<Text>;
  /** It has a window of its own in place of the card, and this is what stands in it. */
  readonly window?: 'away' | 'castle' | 'daily' | 'gifts' | 'promise';
  readonly report?: OfflineReport;
  /** He has read that report, though it may still lie open: the next one doesn't tell of the same time. */
  readonly read?: true;
  readonly gift?: GiftNews;

  /** Its texts as keys and values, from which they are written anew when the lord changes his language. */
  readonly said?: NewsWords;
}

/** News as whoever tells it writes it: its texts as keys and values. */
export type Told = News<Words>;
export type ToldWay = Way<Words>;
export type NewsWords = Pick<Told, 'title' | 'text' | 'slip' | 'gains' | 'rows' | 'watch' | 'go'>;

export interface Loss {
  readonly k: string;
  /** The city that it has cost something. */
  readonly w?: 0 | 1;
  readonly msg: string;
  readonly said?: Words;
}

export interface NewsDesk {
  /** What waits to be told, the oldest first. */
  list: News[];
  /** What he has had before his eyes, by name, and until when that is remembered, by the server's clock. */
  told: Readonly<Record<string, number>>;
  /** The same for small news, which is counted apart: there is so much of it that it would push out the rest. */
  slips: Readonly<Record<string, number>>;
  /** What has cost him something, until he has read of it behind the bell. */
  losses: Loss[];
  /** How far the logs of both cities have been read, in their seconds. */
  heard: number[];
  /** The same for the channels of the chat, by the server's clock. */
  chat?: Readonly<Record<string, number>>;
}
