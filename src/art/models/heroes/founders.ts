import type { BufferGeometry } from 'three';
import { joinParts } from '../kit';
import { heroMesh, weaponMesh } from './heromesh';
import { mageBody, wandMesh } from './mage';
import type { BodyBuilder } from './parts';
import { crossbowMesh, rangerBody } from './ranger';
import { swordMesh, warriorBody } from './warrior';

/** The three who found a city, and so stand in its first picture: the bodies and weapons of all others load after it. */

const BODIES: Readonly<Record<string, BodyBuilder>> = { warrior: warriorBody, ranger: rangerBody, mage: mageBody };

const WEAPONS: Readonly<Record<string, () => BufferGeometry[]>> = {
  sword: swordMesh,
  crossbow: crossbowMesh,
  wand: wandMesh,
};

export const isFounder = (classId: string): boolean => Object.hasOwn(BODIES, classId);

/** Whoever is none comes as a warrior. */
export const founderGeometry = (classId: string, color: number, lash = false): BufferGeometry =>
  heroMesh((BODIES[classId] ?? warriorBody)(color, lash), lash, classId);

export const isFounderWeapon = (weapon: string): boolean => Object.hasOwn(WEAPONS, weapon);

export const founderWeapon = (weapon: string): BufferGeometry =>
  weaponMesh(joinParts((WEAPONS[weapon] ?? swordMesh)()));
