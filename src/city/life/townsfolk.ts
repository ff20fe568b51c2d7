/*
 * Moves the city's people through their day, frame by frame. Each update lists the built plots,
 * works out whether it is night or wet, and then gives walkers, workers, guests and the collector
 * their turns. A person's turn follows one pattern: whoever is outside first goes on with an act,
 * a walk or a wait, and gets something new to do when these have run out. The functions for acts
 * and talks receive this object and work on its shared seats and talks, so whoever goes home in
 * the middle of an act must release it first. Nothing moves until the people are switched on.
 */
import type { InstancedMesh, Material, Scene } from 'three';
import { inTime } from '../../art/drawing/variants';
import { isWallSlot, PLOT_SLOTS, plotDoor, polarPoint } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { besideCastle } from '../../game/land/obstacles';
import { GardenDressing } from '../ground/gardendressing';
import type { MuralSpot } from '../types';
import { Crowd } from './crowd';
import { isWalking, type Person, type Seat, sendTo, stand, type Talk, walk } from './folk';
import { doAct, release } from './folkacts';
import { startDance } from './folkdance';
import { benchGeometry, broomGeometry, watchmanGeometry, wateringCanGeometry } from './folkprops';
import { BENCHES, benchSeats, startChat, startSit, updateTalk } from './folktalk';
import { startLook, startSweep, startWater } from './folkwork';
import { SpeckEmitter } from './specks';
import {
  COLLECTOR_LOOK,
  guestLook,
  SWEEPER_LOOKS,
  type VillagerLook,
  villagerLook,
  WATERER_LOOKS,
} from './villagerlooks';
import { villagerGeometry } from './villagers';

/** The people of the city who are no heroes: walkers, workers, travelling guests and the tax collector. */

const ADULTS = 12;
/**
 * With the 12 adults this makes 14 walkers, the most that can be out at once.
 */
const CHILDREN = 2;
const GUESTS = 10;
/** At a door is who stands this near to it. */
const AT_DOOR2 = 0.8 ** 2;
const NIGHT = 0.25;
const WET = 0.3;
/** A whole crowd's corners and triangles, with some room. */
const VERTICES = 30_000;
const CORNERS = 120_000;
/**
 * Besides the benches, 35 joins are possible: 2 watchmen, 14 walkers, 10 guests, 4 workers with 4
 * tools, and the collector. Count again before adding people or benches.
 */
const MEMBERS = 48;

/** Two men stand guard before the castle, on both sides of its steps. */
const WATCH_POSTS = [
  [-2, 5],
  [2, 5],
] as const;
const WATCH_BLUE = 0x3e5682;

const HALL_DOOR = besideCastle(...plotDoor(0));
/**
 * Plot 0 stands for the castle. Its door is first moved by besideCastle, and it serves as the
 * fallback wherever no other plot is found.
 */
const doorOf = (plot: number): Point => (plot > 0 ? plotDoor(plot) : HALL_DOOR);

const atDoor = (who: Person, plot: number): boolean => {
  const [x, z] = doorOf(plot);
  return dist2(x, z, who.x, who.z) < AT_DOOR2;
};

export class TownsFolk {
  trees: readonly Point[] = [];
  murals: () => readonly MuralSpot[] = () => [];
  /** People and specks that moved in this frame. */
  moving = 0;
  /** There is a festival: whoever has time dances, until late. */
  festive = false;
  /** Seconds of life in the streets. */
  t = 0;
  readonly crowd: Crowd;
  readonly specks: SpeckEmitter;
  readonly folk: Person[] = [];
  readonly guests: Person[] = [];
  readonly workers: Person[] = [];
  readonly collector: Person;
  readonly seats: Seat[] = benchSeats();
  /** People who stand together; those on benches belong to their seats. */
  readonly talks: Talk[] = [];
  /**
   * Geometry ids in the crowd, one for each kind of tool; workers of the same job share it.
   */
  private readonly tools: Record<'sweep' | 'water', number>;
  /**
   * Numbers of the built plots, without the castle and the wall slots. The same array is emptied
   * and filled again in each update, so copy it before sorting or keeping it.
   */
  private readonly plots: number[] = [];
  /**
   * The collector's current round, with stop as the index of the next call.
   */
  private stops: number[] = [];
  private stop = 0;
  /**
   * How many were out at the end of the last update, to notice a change.
   */
  private shown = 0;
  private on = false;
  /** Somebody's body was made in this frame. */
  private made = false;

  constructor(
    private readonly scene: Scene,
    private readonly material: Material,
    readonly rng: () => number = Math.random,
  ) {
    this.crowd = new Crowd(scene, MEMBERS, VERTICES, CORNERS);
    this.crowd.visible = false;
    this.specks = new SpeckEmitter(scene);
    const bench = this.crowd.addGeometry(benchGeometry());
    for (const { x, z, yaw } of BENCHES) {
      const id = this.crowd.join(bench);
      this.crowd.place(id, x, 0, z, yaw);
      this.crowd.setVisibleAt(id, true);
    }
    const watchman = this.crowd.addGeometry(watchmanGeometry(WATCH_BLUE));
    for (const [x, z] of WATCH_POSTS) {
      const id = this.crowd.join(watchman);
      this.crowd.place(id, x, 0, z, -Math.PI / 2);
      this.crowd.setVisibleAt(id, true);
    }
    this.tools = {
      sweep: this.crowd.addGeometry(broomGeometry()),
      water: this.crowd.addGeometry(wateringCanGeometry()),
    };
    const people = (list: Person[], count: number, make: (i: number) => Person): void => {
      for (let i = 0; i < count; i++) list.push(make(i));
    };
    people(this.folk, ADULTS, (i) => this.born(villagerLook(i), 0.9, 1.4, 2.2));
    // The children go on in the row of looks at 12 and 13, so they do not repeat the first adults.
    people(this.folk, CHILDREN, (i) => this.born(villagerLook(ADULTS + i), 0.62, 1.7, 2.3));
    people(this.guests, GUESTS, (i) => this.born(guestLook(i), 0.92, 1.1, 1.6));
    for (const look of SWEEPER_LOOKS) this.workers.push(this.born(look, 0.9, 1.2, 1.5, 0.45, 'sweep'));
    for (const look of WATERER_LOOKS) this.workers.push(this.born(look, 0.9, 1.2, 1.5, 0.3, 'water'));
    this.collector = this.born(COLLECTOR_LOOK, 0.95, 1.7, 1.7);
  }

  private born(
    look: VillagerLook,
    size: number,
    slow: number,
    fast: number,
    carry = 0,
    job?: 'sweep' | 'water',
  ): Person {
    // Speed, phase and first wait are drawn in this order, so a seeded source gives the same
    // people again; another order would give others. An adult with a draw of 0.5 walks at 1.8,
    // halfway between 1.4 and 2.2.
    const { rng } = this;
    const speed = slow + (fast - slow) * rng();
    const trait = { look, size, speed, carry, phase: 10 * rng(), ...(job ? { job } : {}) };
    const place = { x: 0, z: 0, yaw: 0, path: [], next: 0, wait: 4 * rng(), home: true, gait: 0, act: null };
    // A body or tool of -1 means not made yet; embody fills them in later.
    return { ...trait, ...place, body: -1, tool: -1 };
  }

  /** The gardens are there whether anybody is to walk in them or not. */
  dress(spread: (mesh: InstancedMesh) => void): Generator<void> {
    return new GardenDressing(this.scene, this.material, this.trees, spread).grow();
  }

  setEnabled(on: boolean): void {
    if (on === this.on) return;
    this.on = on;
    this.crowd.visible = on;
    for (const group of [this.folk, this.workers, this.guests]) {
      // Going home gives back seats and talks. The waits of 0.5 to 4.5 seconds spread out the
      // return when the streets come to life again.
      for (const who of group) if (!who.home) this.goHome(who, 0.5 + 4 * this.rng());
    }
    this.specks.clear();
    if (!on) return;
    // An empty list makes the collector plan a fresh round from the buildings of that moment.
    this.stops.length = 0;
    this.stepOut(this.collector, 0);
    // This must come after stepOut, which sets a wait of its own.
    this.collector.wait = 3;
  }

  /** Whether somebody is in the street around a point. */
  near(x: number, z: number, r: number): boolean {
    // The collector is not sent home when the people are switched off, so without this test he
    // would still count as near.
    if (!this.on) return false;
    // A square of half-width r, not a circle: somebody at a corner, 1.4 times as far away, still
    // counts.
    const close = (who: Person): boolean => !who.home && Math.abs(who.x - x) < r && Math.abs(who.z - z) < r;
    return close(this.collector) || this.folk.some(close) || this.workers.some(close) || this.guests.some(close);
  }

  // Doors

  private show(who: Person, visible: boolean): void {
    this.crowd.setVisibleAt(who.body, visible);
    if (who.tool >= 0) this.crowd.setVisibleAt(who.tool, visible);
  }

  /** A body is made when it is first seen, and one a frame: a whole crowd at once would hold up the page. */
  private mayStepOut(who: Person): boolean {
    // embody returns nothing, so success is told from null and not from a truthy value. A null
    // leaves the person at home to try again in a later frame.
    return who.body >= 0 || (!this.made && inTime(() => this.embody(who)) !== null);
  }

  private embody(who: Person): void {
    this.made = true;
    who.body = this.crowd.join(this.crowd.addGeometry(villagerGeometry(who.look)));
    if (who.job) who.tool = this.crowd.join(this.tools[who.job]);
  }

  private stepOut(who: Person, plot: number): void {
    // The collector comes here without mayStepOut, so his body may still have to be made.
    if (who.body < 0) this.embody(who);
    [who.x, who.z] = this.besideDoor(plot);
    who.home = false;
    // The path and the index into it are reset together, or an old walk would go on from the new
    // door.
    who.path.length = who.next = 0;
    who.wait = 0.5;
    stand(this.crowd, who);
    this.show(who, true);
  }

  /**
   * Meant for somebody who is out and therefore has a body. The place is left as it was, since
   * stepOut chooses a new door anyway.
   */
  private goHome(who: Person, seconds: number): void {
    if (who.act) release(this, who);
    who.home = true;
    who.wait = seconds;
    this.show(who, false);
  }

  private go(who: Person, plot: number): void {
    sendTo(who, ...this.besideDoor(plot));
  }

  /** A little to the side, so that nobody stands in anybody else. */
  private besideDoor(plot: number): Point {
    // The shift is at most 0.6 to either side, less than the 0.8 that atDoor allows, so a person
    // who reaches this spot counts as being at the door.
    const [x, z] = doorOf(plot);
    return [x + 1.2 * (this.rng() - 0.5), z];
  }

  private anyPlot(): number {
    // Without buildings the lookup finds nothing and the castle is the answer.
    return this.plots[Math.floor(this.rng() * this.plots.length)] ?? 0;
  }

  /** Walks on or waits; false when he needs something new to do. */
  private carryOn(who: Person, dt: number): boolean {
    if (walk(this.crowd, who, dt)) {
      this.moving++;
      return true;
    }
    // A gait of 0 means that the figure already stands, so the pose is set once on halting and not
    // in each frame of a wait.
    if (who.gait !== 0) stand(this.crowd, who);
    // The wait is counted after the walk has ended. A caller can therefore set the goal and the
    // wait together, and the pause is spent on arrival; 1.5 seconds last about 30 updates of 0.05.
    if (who.wait <= 0) return false;
    who.wait -= dt;
    return true;
  }

  // Everybody's day

  update(city: City, dt: number, daylight: number, rain: number): void {
    // Both are reset before the early return, so a frame with the people switched off reports no
    // movement.
    this.moving = 0;
    this.made = false;
    if (!this.on) return;
    this.t += dt;
    const { plots } = this;
    plots.length = 0;
    // Counting starts at 1 because the castle is handled as plot 0 everywhere else.
    for (let i = 1; i < city.plots.length; i++) if (city.plots[i]?.type && !isWallSlot(i)) plots.push(i);
    // A festival turns night into day for the head count and for the acts, but it does not stop
    // the rain.
    const night = daylight < NIGHT && !this.festive;
    const wet = rain > WET;
    const fair = !night && !wet;
    // With 5 buildings 9 may be out by day, 3 in the rain and 2 at night. The 99 stands for no
    // limit.
    this.updateWalkers(dt, Math.min(this.folk.length, 4 + plots.length, night ? 2 : 99, wet ? 3 : 99), fair);
    for (const seat of this.seats) if (seat.side > 0) updateTalk(seat.talk, dt, this.rng);
    for (const talk of this.talks) updateTalk(talk, dt, this.rng);
    this.updateWorkers(dt, fair);
    if (this.specks.update(dt)) this.moving++;
    this.updateGuests(city, dt);
    this.updateCollector(city, dt);
    const shown = this.countOut(this.folk) + this.countOut(this.workers) + this.countOut(this.guests);
    // Somebody who appears or goes in need not have walked in this frame, so a changed count is
    // reported as movement too.
    if (shown !== this.shown) this.moving++;
    this.shown = shown;
  }

  private countOut(group: readonly Person[]): number {
    let out = 0;
    for (const who of group) if (!who.home) out++;
    return out;
  }

  private updateWalkers(dt: number, wanted: number, fair: boolean): void {
    // The count is kept up to date inside the loop, so one pass does not let out more than wanted.
    let out = this.countOut(this.folk);
    for (const who of this.folk) {
      if (who.home) {
        if (who.wait > 0) who.wait -= dt;
        else if (out < wanted && this.mayStepOut(who)) {
          this.stepOut(who, this.anyPlot());
          out++;
        }
        continue;
      }
      // During a festival only a dance may go on, and at other times anything but a dance. When
      // doAct returns false, the same frame goes on below and finds something else.
      const goesOn = fair && this.festive === (who.act?.k === 'dance');
      if (who.act && doAct(this, who, who.act, dt, goesOn)) continue;
      if (this.carryOn(who, dt)) continue;
      // Nobody is called home. Whoever is one too many goes in when he is idle at a door, and
      // until then pastime sends him about, often to a door. Without buildings there is no such
      // door, so people stay out.
      if (out > wanted && this.plots.some((plot) => atDoor(who, plot))) {
        this.goHome(who, 3 + 8 * this.rng());
        out--;
      } else this.pastime(who, fair);
    }
  }

  private pastime(who: Person, fair: boolean): void {
    const { rng, plots } = this;
    if (fair && this.festive && startDance(this, who)) return;
    // In bad weather, at night or at a festival the wish is 1, which leaves nothing but walking.
    const wish = fair && !this.festive ? rng() : 1;
    // The limits overlap on purpose of the order: a wish of 0.1 tries a seat, then a chat, then a
    // look, and ends in a walk if none can start; 0.3 begins with the chat and 0.45 with the look.
    if (wish < 0.2 && startSit(this, who)) return;
    if (wish < 0.42 && startChat(this, who)) return;
    if (wish < 0.5 && startLook(this, who)) return;
    // Six walks in ten lead to a door. The others go to a point 2.5 to 7.5 from the middle, which
    // besideCastle then moves.
    if (plots.length > 0 && rng() < 0.6) this.go(who, this.anyPlot());
    else sendTo(who, ...besideCastle(...polarPoint(2.5 + 5 * rng(), 360 * rng())));
    who.wait = 1.5 + 5 * rng();
  }

  private updateWorkers(dt: number, fair: boolean): void {
    const { plots, trees } = this;
    // The number of workers allowed out for each job; without trees nobody waters.
    const quota = { sweep: plots.length < 6 ? 1 : 2, water: trees.length === 0 ? 0 : plots.length < 10 ? 1 : 2 };
    for (const who of this.workers) {
      const job = who.job ?? 'sweep';
      // The places go to the first workers in the list. With 5 buildings the first sweeper finds
      // 1, takes it and leaves 0, so the second is not allowed. Workers at home use up a place
      // too.
      const allowed = fair && quota[job]-- > 0;
      if (who.home) {
        if (!allowed) continue;
        who.wait -= dt;
        if (who.wait <= 0 && this.mayStepOut(who)) this.stepOut(who, this.rng() < 0.5 ? this.anyPlot() : 0);
        continue;
      }
      if (who.act && doAct(this, who, who.act, dt, allowed)) continue;
      // A worker who is no longer allowed finishes his walk first. This also carries him to the
      // door that knockOff has chosen, instead of choosing again in each frame.
      if (isWalking(who) || allowed) {
        if (this.carryOn(who, dt)) continue;
        if (job === 'sweep') startSweep(this, who);
        else startWater(this, who);
      } else this.knockOff(who);
    }
  }

  /** To the nearest door, and in. */
  private knockOff(who: Person): void {
    let nearest = 0;
    let least = Number.POSITIVE_INFINITY;
    // Index -1 finds nothing and so stands for the castle, which gives a door even in a city
    // without buildings.
    for (let i = -1; i < this.plots.length; i++) {
      const plot = this.plots[i] ?? 0;
      const [x, z] = doorOf(plot);
      const far = dist2(x, z, who.x, who.z);
      if (far >= least) continue;
      least = far;
      nearest = plot;
    }
    if (least < AT_DOOR2) this.goHome(who, 4 + 10 * this.rng());
    else this.go(who, nearest);
  }

  /** The Caravanserai's guests look around the city. */
  private updateGuests(city: City, dt: number): void {
    // The index is -1 without a built motel, and then no guests are wanted.
    const inn = city.plots.findIndex((plot) => plot.type === 'motel' && plot.level > 0);
    const wanted = inn < 0 ? 0 : Math.min(GUESTS, city.guests?.list.length ?? 0);
    let out = this.countOut(this.guests);
    if (out === 0 && wanted === 0) return;
    for (const who of this.guests) {
      if (who.home) {
        if (out >= wanted || !this.mayStepOut(who)) continue;
        this.stepOut(who, inn);
        who.wait = 0.3;
        out++;
      } else if (!this.carryOn(who, dt)) {
        // If 3 are out and 1 is wanted, idle guests head for the inn and go in until 1 is left. If
        // the inn is gone they vanish where they stand.
        if (out <= wanted) {
          this.go(who, this.sight(city, inn));
          who.wait = 2 + 5 * this.rng();
        } else if (inn < 0 || atDoor(who, inn)) {
          // A wait of 0 will do, because guests at home are not held back by one.
          this.goHome(who, 0);
          out--;
        } else this.go(who, inn);
      }
    }
  }

  private sight(city: City, inn: number): number {
    // If nothing but houses and towers is left, the guest goes back to the inn.
    const sights = this.plots.filter((plot) => !/^(house|tower)$/.test(city.plots[plot]?.type ?? ''));
    return sights[Math.floor(this.rng() * sights.length)] ?? inn;
  }

  /** Around the city from business to business, and back to the castle. */
  private updateCollector(city: City, dt: number): void {
    const { collector } = this;
    if (this.carryOn(collector, dt)) return;
    if (this.stop >= this.stops.length) {
      const paying = this.plots.filter((plot) => !/^(house|tower|monument)$/.test(city.plots[plot]?.type ?? ''));
      const angle = (plot: number): number => PLOT_SLOTS[plot]?.a ?? 0;
      // Plots at the angles 200, 20 and 90 are visited as 20, 90, 200 and then the castle. The
      // filter has made a new array, so sorting leaves the shared list alone. A building put up
      // meanwhile waits for the next round.
      this.stops = [...paying.sort((a, b) => angle(a) - angle(b)), 0];
      this.stop = 0;
    }
    const plot = this.stops[this.stop++] ?? 0;
    this.go(collector, plot);
    collector.wait = plot === 0 ? 4 : 1.6;
  }
}
