/** A living monster; it leaves the list at the end of the step in which its health runs out. */
export interface Monster {
  id: number;
  type: string;
  /** Zone index, or a place: -1 raiders, -2 world boss, -3 turtle, -4 horde, -5 the Depths. */
  zone: number;
  level: number;
  hp: number;
  maxHp: number;
  x: number;
  z: number;
  hx: number;
  hz: number;
  tx: number;
  tz: number;
  face: number;
  target: number;
  atkCd: number;
  timer: number;
  boss: boolean;
  /** Damage by hero id; -1 - lord index for rival lords' fighters. */
  dmgBy: Record<string, number> | null;
  moon?: number;
  life?: number;
  wx?: number;
  rx?: number;
  sk?: number;
  ag?: number;
  ax?: number;
  el?: number;
  ttl?: number;
  pots?: number;
  peace?: boolean;
  lord?: number;
  cls?: string;
  nm?: string;
  purse?: number;
  prey?: number;
  stun?: number;
  /** Strikes since its last heavy one. */
  hv?: number;
  bn?: { d: number; e: number };
  sl?: number;
  slk?: number;
  zh?: number;
  zf?: number;
  vU?: number;
  vF?: number;
  /** Wall section that a horde raider is after. */
  sec?: number;
}
