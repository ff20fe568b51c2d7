import { LichKingBoss } from './lichkingboss';
import { ReaperBoss } from './reaperboss';

/** The bosses that move by themselves, by the name that the catalogue gives; `light` lets them light what is near. */
export const makeProcBoss = (proc: string, light: boolean): LichKingBoss | ReaperBoss =>
  proc === 'lich' ? new LichKingBoss(light) : new ReaperBoss(light);
