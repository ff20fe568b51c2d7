/** What a player has written to the developers. */

export const FEEDBACK_LENGTH = { least: 5, most: 1000 } as const;
export const FEEDBACK_A_DAY = 5;

export interface FeedbackMessage {
  /** What it is about: an idea, a fault, the balance or something else. */
  readonly cat: string;
  /** How far the developers are with it. */
  readonly state: string;
  readonly time: number;
  readonly text: string;
  readonly reply?: string | null;
  /** When they replied. */
  readonly rtime?: number | null;
}

export interface FeedbackAnswer {
  readonly ok: 1;
  readonly list: readonly FeedbackMessage[];
  /** Messages that he may still send today. */
  readonly left: number;
}
