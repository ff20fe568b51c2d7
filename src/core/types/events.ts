/** What the rules tell the views: a flat record whose `t` is its kind. */
export interface ViewEvent {
  t: string;
  id?: number | string;
  x?: number;
  z?: number;
  y?: number;
  tx?: number;
  tz?: number;
  k?: string | number;
  plot?: number;
  zone?: number;
  amount?: number;
  kind?: string;
  type?: string;
  boss?: boolean;
  [field: string]: unknown;
}
