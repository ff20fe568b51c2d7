/*
 * Turns a backdrop theme into the three.js scene that a battle is shown in. A generator paints the
 * ground and lets the theme build its parts, pausing between slices so that the work can be spread
 * over frames. The constructor takes that finished plan, or runs it in one go, and makes meshes,
 * lights and materials of it. After that, one method swaps the siege's additions, one moves fires,
 * smoke and floating things with the clock, and one frees everything at the end.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  type CanvasTexture,
  CircleGeometry,
  Color,
  DirectionalLight,
  DoubleSide,
  Fog,
  Group,
  HemisphereLight,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  MeshPhongMaterial,
  Sprite,
  SpriteMaterial,
  Texture,
} from 'three';
import { flameGeometry } from '../../art/combat/shapes';
import { askForms } from '../../art/drawing/forms';
import { canvasPen, canvasTexture, groundTexture, type Pen } from '../../art/drawing/paint';
import { QuietScene } from '../../art/drawing/quietscene';
import { withDetail } from '../../art/models/detail';
import { joinParts, placementMatrix } from '../../art/models/kit';
import { WAR_CENTER } from '../../city/battles/warground';
import type { Random } from '../../core/rand';
import { SHADOW, touch } from '../../settings/gfx';
import { atOnce } from '../../settings/slices';
import {
  type BackdropParts,
  type BackdropTheme,
  between,
  emptyParts,
  type Floating,
  GROUND_PIXELS,
  GROUND_RADIUS,
  jitter,
  paintBlot,
  pickOne,
} from './backdrop/kit';

/** A theme as a scene: its light, its painted ground, what stands on it, and what of that moves. */

const SPOTS = 2600;
/**
 * The 2600 spots are painted in 13 slices, with a pause before each.
 */
const SPOTS_AT_ONCE = 200;
/**
 * Radius and opacity of the fighting ground's rings. The widest and faintest comes first, because
 * each later one is painted over it and the edge fades outwards.
 */
const ARENA = [
  [11, 0.35],
  [9.5, 0.6],
  [8, 1],
] as const;
/**
 * Offset of the sun from the centre of the battle, not a place in the world.
 */
const SUN = [30, 52, 22] as const;
/**
 * Half the side of the square that the shadow camera covers, so shadows fall within 68 by 68 units
 * around the centre.
 */
const SHADOW_REACH = 34;
/**
 * Sprites in one column of smoke, and also how many units of time one of them takes to rise.
 */
const PUFFS = 7;
/** Under such a sky smoke is dark. */
const DUSK = 0x404040;

/**
 * Colours come from the geometry, so parts of different colours can share one material and be
 * joined into one mesh.
 */
const litByVertex = { vertexColors: true } as const;

/**
 * One puff, not a whole column: the puffs of a column share x, y and z and differ in ph, the share
 * of the rise by which they are ahead.
 */
interface Plume {
  readonly sprite: Sprite;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly ph: number;
}

function* paintArena(pen: Pen, { ground, spots, arena }: BackdropTheme, random: Random): Generator<void> {
  pen.fillStyle = ground;
  pen.fillRect(0, 0, GROUND_PIXELS, GROUND_PIXELS);
  for (let i = 0; i < SPOTS; i++) {
    if (i % SPOTS_AT_ONCE === 0) yield;
    const at = [jitter(random, GROUND_RADIUS), jitter(random, GROUND_RADIUS)] as const;
    paintBlot(pen, ...at, between(random, 0.2, 1.4), pickOne(random, spots));
  }
  for (const [radius, alpha] of ARENA) {
    pen.globalAlpha = alpha;
    paintBlot(pen, 0, 0, radius, arena);
  }
  // The same pen goes on to the theme's build, which should start opaque whatever the last ring's
  // alpha is.
  pen.globalAlpha = 1;
}

/**
 * White, so that the sprite's colour alone tints it. The fade reaches zero at 31 of 32 pixels,
 * which keeps the square's edge from showing.
 */
const smokeTexture = (): CanvasTexture =>
  canvasTexture(64, 64, (pen) => {
    const fade = pen.createRadialGradient(32, 32, 2, 32, 32, 31);
    fade.addColorStop(0, 'rgba(255,255,255,0.9)');
    fade.addColorStop(0.55, 'rgba(255,255,255,0.45)');
    fade.addColorStop(1, 'rgba(255,255,255,0)');
    pen.fillStyle = fade;
    pen.fillRect(0, 0, 64, 64);
  });

/** What a ground is made of: painted and built, and not yet set up. */
interface GroundPlan {
  readonly pen: Pen;
  /**
   * Painted light of the ground, or null for a theme that doesn't glow.
   */
  readonly light: Pen | null;
  readonly parts: BackdropParts;
}

/**
 * The yields carry no value; the plan is what the generator returns. The ground is painted before
 * the theme builds, so that build can paint over it with the same pen.
 */
export function* planGround(theme: BackdropTheme, random: Random): Generator<void, GroundPlan> {
  const pen = canvasPen(GROUND_PIXELS);
  yield* paintArena(pen, theme, random);
  yield;
  const light = theme.glow ? canvasPen(GROUND_PIXELS) : null;
  // Black, the canvas default, adds no light in an emissive map, so what build paints here is what
  // glows.
  light?.fillRect(0, 0, GROUND_PIXELS, GROUND_PIXELS);
  const parts = emptyParts();
  yield* theme.build(parts, random, pen, light);
  yield;
  return { pen, light, parts };
}

/**
 * Owns the scene of one battle. Much of it shares the materials kept here, so whoever changes one
 * of them changes all that wears it.
 */
export class BattleGround {
  readonly scene = new QuietScene();
  /** Stands in the middle of the battle. */
  readonly root = new Group();
  readonly hemi: HemisphereLight;
  readonly sun: DirectionalLight;
  readonly groundMat: MeshLambertMaterial;
  readonly solidMat: MeshLambertMaterial;
  readonly glowMat = new MeshBasicMaterial(litByVertex);
  /** Where small effects rise: those of the ground, then those of the siege. */
  vents: BackdropParts['vents'];
  /**
   * Kept apart so that a new siege's vents replace those of the last one instead of adding to
   * them.
   */
  private readonly baseVents: BackdropParts['vents'];
  private readonly floats: { readonly mesh: Mesh; readonly of: Floating }[];
  private readonly fires: { readonly mesh: Mesh; readonly size: number; readonly ph: number }[];
  private readonly plumes: Plume[];
  /**
   * Meshes of the last redress; those of the theme itself are not among them.
   */
  private dressed: Mesh[] = [];

  /**
   * A plan serves one ground, since its geometries are used up here. It should come from the same
   * theme, whose sky, fog and materials are read again.
   */
  constructor(
    readonly theme: BackdropTheme,
    readonly random: Random,
    plan = atOnce(planGround(theme, random)),
  ) {
    const { scene, root } = this;
    scene.background = new Color(theme.sky);
    // Fog has the colour of the sky, so the far ground melts into the background without an edge.
    scene.fog = new Fog(theme.sky, ...theme.fog);
    this.hemi = new HemisphereLight(...theme.hemi);
    this.sun = this.makeSun();
    root.position.set(WAR_CENTER.x, 0, WAR_CENTER.z);
    // The sun's target must be in the scene too, or three would not update its world position and
    // the light would come from a wrong direction.
    scene.add(this.hemi, this.sun, this.sun.target, root);
    // Must be set before anything is stood up, since the solid parts and the floating ones wear
    // it.
    this.solidMat = this.lit();

    const { pen, light, parts } = plan;
    this.groundMat = new MeshLambertMaterial({ map: groundTexture(pen.canvas) });
    if (light) {
      // Three multiplies the map by this colour, and its default black would put the glow out.
      this.groundMat.emissive.set(0xffffff);
      this.groundMat.emissiveMap = groundTexture(light.canvas);
    }
    // A circle geometry stands upright facing z; the turn lays it flat, facing up.
    const floor = new Mesh(new CircleGeometry(GROUND_RADIUS, 72).rotateX(-Math.PI / 2), this.groundMat);
    floor.receiveShadow = true;
    root.add(floor);
    this.stand(parts);
    this.standFar(parts.far);
    this.vents = this.baseVents = parts.vents;
    // Floating things stay separate meshes, because each bobs and turns by itself.
    this.floats = parts.float.map((of) => {
      const mesh = new Mesh(of.geo, this.solidMat);
      mesh.position.set(of.x, of.y, of.z);
      mesh.castShadow = true;
      root.add(mesh);
      return { mesh, of };
    });
    this.fires = this.light(parts.fire);
    this.plumes = this.smoke(parts.plume);
  }

  private lit(): MeshLambertMaterial {
    const { detail } = this.theme;
    const material = new MeshLambertMaterial({ ...litByVertex, flatShading: !detail });
    return detail ? withDetail(material) : material;
  }

  private makeSun(): DirectionalLight {
    const sun = new DirectionalLight(...this.theme.sun);
    const [x, y, z] = SUN;
    sun.position.set(WAR_CENTER.x + x, y, WAR_CENTER.z + z);
    sun.target.position.set(WAR_CENTER.x, 0, WAR_CENTER.z);
    sun.castShadow = true;
    const { shadow } = sun;
    shadow.mapSize.setScalar(SHADOW.size);
    shadow.bias = SHADOW.bias;
    shadow.normalBias = SHADOW.normalBias;
    Object.assign(shadow.camera, {
      left: -SHADOW_REACH,
      right: SHADOW_REACH,
      top: SHADOW_REACH,
      bottom: -SHADOW_REACH,
    });
    // The sun is about 64 units from the centre (the length of 30, 52, 22), well inside this
    // range.
    Object.assign(shadow.camera, { near: 1, far: 170 });
    return sun;
  }

  /** One mesh for each kind of surface. */
  private stand({ solid, glow, water, veil }: BackdropParts): Mesh[] {
    // Joins a list into one mesh and disposes the parts, so a list can't be stood up twice. The
    // material comes as a function, so that an empty list creates neither mesh nor material.
    const put = (list: BufferGeometry[], material: () => Material, casts: boolean, receives: boolean): Mesh[] => {
      if (!list.length) return [];
      const mesh = new Mesh(joinParts(list), material());
      for (const part of list) part.dispose();
      mesh.castShadow = casts;
      mesh.receiveShadow = receives;
      this.root.add(mesh);
      return [mesh];
    };
    const shine = { color: 0x35524a, specular: 0x557766, shininess: 90, transparent: true, opacity: 0.9 };
    const faint = { transparent: true, opacity: 0.13, blending: AdditiveBlending, depthWrite: false, side: DoubleSide };
    return [
      ...put(solid, () => this.solidMat, true, true),
      ...put(glow, () => this.glowMat, false, false),
      ...put(water, () => new MeshPhongMaterial(shine), false, true),
      ...put(veil, () => new MeshBasicMaterial({ ...faint, color: this.theme.veil ?? 0x9a50ff }), false, false),
    ];
  }

  /** The background begins in full and gets lighter as soon as that is worked out. */
  private standFar(far: BackdropParts['far']): void {
    if (!far.length) return;
    const material = this.lit();
    for (const { geo, at } of far) {
      const mesh = new InstancedMesh(geo, material, at.length);
      at.forEach((place, i) => {
        mesh.setMatrixAt(i, placementMatrix(place));
      });
      mesh.receiveShadow = true;
      this.root.add(mesh);
      // The answer may come later, so the full geometry is shown until then. It is freed only if
      // another takes its place; touch devices prefer the second form.
      askForms(geo, (forms) => {
        mesh.geometry = forms[touch ? 1 : 0] ?? geo;
        if (mesh.geometry !== geo) geo.dispose();
      });
    }
  }

  private light(fires: BackdropParts['fire']): BattleGround['fires'] {
    if (!fires.length) return [];
    // Added to a bright sky, fire would turn white.
    const material = new MeshBasicMaterial({ ...litByVertex, transparent: true, opacity: 0.9, depthWrite: false });
    return fires.map(([x, y, z, size]) => {
      const mesh = new Mesh(flameGeometry(), material);
      mesh.position.set(x, y, z);
      mesh.renderOrder = 3;
      this.root.add(mesh);
      return { mesh, size, ph: 2 * Math.PI * this.random() };
    });
  }

  private smoke(plumes: BackdropParts['plume']): Plume[] {
    if (!plumes.length) return [];
    const map = smokeTexture();
    const color = this.theme.sky < DUSK ? 0x3a3a40 : 0x5a5450;
    // The order here is x, z, y, unlike the fires, which give x, y, z.
    return plumes.flatMap(([x, z, y]) =>
      Array.from({ length: PUFFS }, (_, k) => {
        // Each puff needs a material of its own, because its opacity differs from the others'; the
        // texture is shared.
        const sprite = new Sprite(new SpriteMaterial({ map, color, transparent: true, depthWrite: false, fog: true }));
        this.root.add(sprite);
        return { sprite, x, y, z, ph: k / PUFFS + 0.05 * this.random() };
      }),
    );
  }

  /** Takes away what the last siege brought and puts up what this one brings. */
  redress(parts: BackdropParts): void {
    // Only geometries are freed: solid and glowing parts wear the ground's shared materials. That
    // is also why nothing but these two kinds is taken from a siege.
    for (const mesh of this.dressed) {
      mesh.removeFromParent();
      mesh.geometry.dispose();
    }
    const { solid, glow } = parts;
    this.dressed = this.stand({ ...emptyParts(), solid, glow });
    this.vents = [...this.baseVents, ...parts.vents];
  }

  /** Fires flicker, smoke rises, and what floats bobs. */
  step(time: number, dt: number): void {
    for (const { mesh, size, ph } of this.fires) {
      // Waves of unrelated speeds keep the flicker from visibly repeating. The height stays
      // between 0.52 and 1.08 times the size.
      const u = 9 * time + ph;
      mesh.scale.set(
        size * (0.9 + 0.1 * Math.sin(1.7 * u)),
        size * (0.8 + 0.2 * Math.sin(u) + 0.08 * Math.sin(2.9 * u)),
        size * (0.9 + 0.1 * Math.cos(1.3 * u)),
      );
      mesh.rotation.y = ph + 0.3 * Math.sin(0.4 * u);
    }
    for (const { sprite, x, y, z, ph } of this.plumes) {
      // Runs from 0 to 1 and starts over. At time 3.5 with ph 0 it is 0.5: the puff is 5 units up,
      // 3.9 wide and at opacity 0.3.
      const u = (time / PUFFS + ph) % 1;
      sprite.position.set(x + 3.2 * u, y + 10 * u, z - 1.4 * u);
      sprite.scale.setScalar(1.4 + 5 * u);
      // Fades in over the first eighth and out to nothing at the end, which hides the jump back to
      // the start.
      sprite.material.opacity = 0.6 * (1 - u) * Math.min(1, 8 * u);
    }
    for (const { mesh, of } of this.floats) {
      // Height is worked out from the resting height and the clock, so it can't drift, while the
      // turn adds up by dt.
      mesh.position.y = of.y + 0.4 * Math.sin(time * of.speed + of.phase);
      mesh.rotation.y += of.spin * dt;
    }
  }

  /** Gives back all that is its own. */
  dispose(): void {
    const flame = flameGeometry();
    // Walks the whole scene, so anything that others have hung in it is disposed as well.
    this.scene.traverse((node) => {
      if (!(node instanceof Mesh || node instanceof Sprite)) return;
      // The flame geometry is shared beyond this ground, and three shares one geometry among all
      // sprites, so both are spared.
      if (node.geometry !== flame && node instanceof Mesh) node.geometry.dispose();
      if (node instanceof InstancedMesh) node.dispose();
      const material: Material = node.material;
      for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
      material.dispose();
    });
    this.sun.dispose();
  }
}
