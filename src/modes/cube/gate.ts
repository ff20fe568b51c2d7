import { Group, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import {
  GATE_CURTAIN,
  GATE_TEAL,
  gateBodyGeometry,
  gateCurtainMaterial,
  gateRuneGeometry,
} from '../../city/gates/cubegate';
import type { GateParts, KupStage } from './types';

/** The Cube Gate as seen from inside: at the end of the path, half as large as in the city. */
export function buildGate({ scene, mat, cast, isle }: KupStage): GateParts {
  const curtain = gateCurtainMaterial();
  const rune = new MeshBasicMaterial({ color: GATE_TEAL });
  const body = new Mesh(gateBodyGeometry(), mat);
  body.castShadow = body.receiveShadow = cast;
  const sheet = new Mesh(new PlaneGeometry(GATE_CURTAIN.width, GATE_CURTAIN.height), curtain);
  sheet.position.y = GATE_CURTAIN.y;
  sheet.renderOrder = 2;
  const gate = new Group();
  gate.add(body, new Mesh(gateRuneGeometry(), rune), sheet);
  gate.position.set(0, isle.heightAt(0, isle.gateZ), isle.gateZ);
  gate.rotation.y = -Math.PI;
  gate.scale.setScalar(0.5);
  scene.add(gate);
  return { curtain, rune };
}
