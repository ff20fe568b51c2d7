/** What a player has written to the developers. */

export interface FeedbackMessage {
  readonly cat: string;
  readonly state: string;
  readonly time: number;
  readonly text: string;
  readonly reply?: string | null;
  readonly rtime?: number | null;
}

export interface FeedbackAnswer {
  readonly ok: 1;
  readonly list: readonly FeedbackMessage[];
  /** Messages that he may still send today. */
  readonly left: number;
}
