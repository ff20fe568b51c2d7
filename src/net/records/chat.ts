/** Lines of the chat. */

/** Letters of a message. */
export const CHAT_TEXT_MAX = 200;

export interface ChatMessage {
  readonly id: number;
  /** Channel: the world, the alliance, or private. */
  readonly ch: 'w' | 'a' | 'p';
  readonly time: number;
  /** Account of whoever wrote it. */
  readonly from?: number;
  readonly name?: string;
  /** Of his alliance. */
  readonly tag?: string;
  /** Tier of his stake of Parvelite. */
  readonly st?: number;
  /** His alliance has a frame for its names. */
  readonly af?: boolean;
  /** Account of whom a private line is for. */
  readonly to?: number;
  readonly toName?: string;
  readonly text?: string;
  /** What the page that has sent it calls it; nobody but its author hears it. */
  readonly ref?: string;
  /** Key of a text: the server's own line. */
  readonly sys?: string;
  /** What the text is filled with. */
  readonly args?: Readonly<Record<string, unknown>>;
}

/** The last lines of each channel, oldest first. */
export interface ChatHistory {
  /** The world. */
  readonly w: readonly ChatMessage[];
  /** The alliance. */
  readonly a: readonly ChatMessage[];
  /** Private. */
  readonly p: readonly ChatMessage[];
}

/** Operations of the chat's menus, each with what it takes. */
export interface ChatOps {
  blockUser: { readonly user: number; readonly on: boolean };
  /** `msg` is the id of the line that gave rise to it. */
  reportUser: {
    readonly user: number;
    readonly reason: 'abuse' | 'harass' | 'hate' | 'spam' | 'other';
    readonly msg?: number;
  };
}
