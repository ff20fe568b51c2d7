import { Group, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import {
  GATE_CURTAIN,
  GATE_TEAL,
  gateBodyGeometry,
  gateCurtainMaterial,
  gateRuneGeometry,
} from '../../city/gates/cubegate';
import type { Ground } from './types';

/** The Cube Gate as seen from inside. */
export class Gate {
  readonly curtain = gateCurtainMaterial();
  readonly rune = new MeshBasicMaterial({ color: GATE_TEAL });

  /** It stands at the end of the path, half as large as in the city. */
  constructor({ scene, look, shadows, island }: Ground) {
    const body = new Mesh(gateBodyGeometry(), look.lit);
    body.castShadow = body.receiveShadow = shadows;
    const sheet = new Mesh(new PlaneGeometry(GATE_CURTAIN.width, GATE_CURTAIN.height), this.curtain);
    sheet.position.y = GATE_CURTAIN.y;
    sheet.renderOrder = 2;
    const gate = new Group();
    gate.add(body, new Mesh(gateRuneGeometry(), this.rune), sheet);
    gate.position.set(0, island.heightAt(0, island.gateZ), island.gateZ);
    gate.rotation.y = -Math.PI;
    gate.scale.setScalar(0.5);
    scene.add(gate);
  }
}
