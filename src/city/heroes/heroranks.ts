import { type Material, MeshLambertMaterial, type Scene } from 'three';
import { askIndexForms } from '../../art/drawing/forms';
import { Ranks } from '../../art/drawing/ranks';
import { withDetail } from '../../art/models/detail';
import { heroMaterial } from '../../art/models/herolook';
import type { CityView } from '../city';
import { prepare } from '../hang';

/** Has the heroes who are seen drawn together. */

/** Ready as soon as the card knows how to draw them in this scene; nothing where it can't. */
export function formRanks(view: CityView, scene: Scene, look: Material): Ranks | null {
  if (!view.renderer.extensions.has('WEBGL_multi_draw')) return null;
  const own = look === view.heroLook ? heroMaterial() : withDetail(new MeshLambertMaterial({ vertexColors: true }));
  const ranks = new Ranks(look, own, askIndexForms);
  // Its shadow needs a program, too.
  ranks.castShadow = true;
  scene.add(ranks);
  void prepare(view, ranks, scene).then(() => {
    ranks.ready = true;
  });
  return ranks;
}

/** Heroes and their rivals in the wilds: each look has ranks of its own. */
export function rankHeroes(view: CityView): void {
  const { people, beasts, camera, heroMat, heroShadow, lambert, post, scene } = view;
  for (const [look, ranks] of people.ranks) {
    if (look === heroMat || look === lambert) continue;
    ranks?.dispose();
    people.ranks.delete(look);
  }
  const ranksOf = (look: Material): Ranks | null => {
    let ranks = people.ranks.get(look);
    if (ranks === undefined) people.ranks.set(look, (ranks = formRanks(view, scene, look)));
    return ranks;
  };
  const heroes = ranksOf(heroMat);
  for (const [look, ranks] of people.ranks) {
    if (ranks) ranks.castShadow = look === heroMat ? heroShadow : true;
    ranks?.begin(camera.position);
  }
  // The finishing passes draw everybody with a material of theirs, which knows no poses.
  if (!post) {
    for (const { group, body, weapon } of people.heroes.values()) {
      if (!group.visible) continue;
      if (body.visible) heroes?.put(body);
      heroes?.putAll(weapon);
    }
    for (const { mesh } of beasts.mons.values()) if (mesh.userData.armed) ranksOf(lambert)?.putAll(mesh);
  }
  for (const ranks of people.ranks.values()) ranks?.end();
}
