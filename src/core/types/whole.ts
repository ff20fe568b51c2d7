/**
 * Every field of a record, `undefined` where it doesn't apply. What a step asks thousands of times is built from one
 * literal with all fields in one order: the engine then knows where each stands.
 */
export type Whole<T> = { [K in keyof Required<T>]: T[K] };
