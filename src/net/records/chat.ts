/** Lines of the chat. */

export interface ChatMessage {
  readonly id: number;
  readonly ch: 'w' | 'a' | 'p';
  readonly time: number;
  readonly from?: number;
  readonly name?: string;
  readonly tag?: string;
  readonly st?: number;
  readonly af?: boolean;
  readonly to?: number;
  readonly toName?: string;
  readonly text?: string;
  readonly sys?: string;
  readonly args?: Readonly<Record<string, unknown>>;
}

/** The last lines of each channel, oldest first. */
export interface ChatHistory {
  readonly w: readonly ChatMessage[];
  readonly a: readonly ChatMessage[];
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
