/** One measured figure. Less is better; `goal` is the most that it may be. */
export interface Row {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  readonly goal?: number;
}

/** What a `*.bench.ts` file exports as `bench`. */
export type Bench = () => Promise<readonly Row[]> | readonly Row[];
