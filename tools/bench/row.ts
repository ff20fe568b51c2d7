/** One measured figure. Less is better; `goal` is the most that it may be. */
export interface Row {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  readonly goal?: number;
}

/** What a `*.bench.ts` file exports as `bench`. One that takes minutes gives each row as soon as it is known. */
export type Bench = () => readonly Row[] | Promise<readonly Row[]> | AsyncIterable<Row>;
