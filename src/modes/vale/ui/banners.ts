/*
 * Turns the events of a run into texts on the signs and takes them away when their seconds are
 * over. `tell` picks the text and sets one of three clocks; `update` runs the clocks down and
 * switches the signs by them. There is no queue: a newer text replaces the one of its kind. The
 * countdown after a wipe comes from `run.wipeT` instead of an event and holds the large banner
 * while it lasts. Events are to be told before `update` in a frame, so that a new banner can end
 * the countdown.
 */
import { t } from '../../../core/i18n';
import { itemIcon, itemName, itemOf } from '../../../game/vale/items';
import { currentLevel } from '../../../game/vale/layout';
import { heroAt, unitById } from '../../../game/vale/state';
import type { RunEvent, RunEventOf, TitanState } from '../../../game/vale/types';
import { bossName, guardsName } from './names';
import type { Signs } from './sign';

/** What is announced: large in the middle, small below it, and what titans say. */

const NOTE_S = 1.6;
const SAY_S = 4.5;
const LEGENDARY = 3;

export class Banners {
  private left = 0;
  private noteLeft = 0;
  private sayLeft = 0;
  /** The seconds until the party stands up again that the banner shows, -1 for none. */
  private counted = -1;

  constructor(private readonly signs: Signs) {}

  get showing(): boolean {
    return this.left > 0;
  }

  show(title: string, sub: string, seconds: number, red = false): void {
    const { signs } = this;
    // A new banner ends the countdown's claim on the sign. Without this, the one for `respawn`
    // would be taken for the old countdown in the next `update` and cut from 2.8 to 0.3 seconds.
    this.counted = -1;
    this.left = seconds;
    signs.get('.axh-ban b').text(title);
    signs.get('.axh-ban small').text(sub);
    signs.get('.axh-ban').is('axh-redb', red);
    signs.get('.axh-ban').again('axh-on');
  }

  note(text: string): void {
    this.noteLeft = NOTE_S;
    this.signs.get('.axh-note').text(text);
    this.signs.get('.axh-note').is('axh-on', true);
  }

  private say(run: TitanState, { id, key }: RunEventOf<'say'>): void {
    const speaker = bossName(run, unitById(run, id)?.foe?.def ?? '');
    this.sayLeft = SAY_S;
    // Without a known name the line stays empty and shows no lone colon.
    this.signs.get('.axh-say b').text(speaker && `${speaker}: `);
    this.signs.get('.axh-say em').text(t(key));
    this.signs.get('.axh-say').is('axh-on', true);
  }

  /** Runs the clocks down, and counts a fallen party in. */
  update(run: TitanState, dt: number): void {
    const { signs } = this;
    if (run.wipeT > 0) this.countDown(run, Math.ceil(run.wipeT));
    else if (this.counted >= 0) {
      // The wipe is over and no other banner has come since, so the countdown, held at 99 seconds,
      // fades within 0.3.
      this.counted = -1;
      this.left = Math.min(this.left, 0.3);
    }
    this.left = Math.max(0, this.left - dt);
    this.noteLeft = Math.max(0, this.noteLeft - dt);
    this.sayLeft = Math.max(0, this.sayLeft - dt);
    signs.get('.axh-ban').is('axh-on', this.left > 0);
    signs.get('.axh-note').is('axh-on', this.noteLeft > 0);
    signs.get('.axh-say').is('axh-on', this.sayLeft > 0);
    signs.get('.axh-boss').is('axh-talks', this.sayLeft > 0);
  }

  /**
   * Called in each frame of a wipe. `show` sets `counted` to -1, so `n` differs from it and the
   * small line is written in the same call; after that it changes once a second. With 4.2 seconds
   * left it reads 5, with 4.0 it reads 4. Setting `left` to 99 again keeps the banner from running
   * out.
   */
  private countDown({ kr }: TitanState, n: number): void {
    if (this.counted < 0) this.show(`☠ ${t(kr ? 'axk.ban.wipe' : 'axh.ban.wipe')}`, '', 99, true);
    // Below a keep nobody comes back.
    if (n !== this.counted && !kr) this.signs.get('.axh-ban small').text(t('axh.ban.wipeSub', { n }));
    this.counted = n;
    this.left = 99;
  }

  // What happened

  tell(run: TitanState, event: RunEvent) {
    switch (event.k) {
      case 'cp':
        // A fire lights up in the moment that its titan falls; below a keep it calls nobody back.
        if (this.showing || run.kr) return this.note(`🔥 ${t('axh.ban.cp')}`);
        return this.show(`🔥 ${t('axh.ban.cp')}`, t('axh.ban.cpSub'), 2.4);
      case 'engage':
        return this.engage(run, event);
      case 'phase': {
        // The event counts phases from 0, the reader from 1: phase 1 is announced as 2.
        const name = bossName(run, unitById(run, event.id)?.foe?.def ?? '');
        return this.show(t('axh.ban.phase', { n: event.phase + 1 }), name, 2.2);
      }
      case 'enrage': {
        const name = bossName(run, unitById(run, event.id)?.foe?.def ?? '');
        return this.show(`🔥 ${t('axh.ban.enrage', { name })}`, t('axh.ban.enrageSub'), 2.6, true);
      }
      case 'reset': {
        const name = bossName(run, currentLevel().arenas[event.arena]?.boss ?? '');
        // In the same moment the party stands up again, and reads of that.
        return this.note(`${t('axh.ban.reset', { name })} · ${t('axh.ban.resetSub')}`);
      }
      case 'bossdead':
        return this.bossDead(run, event);
      case 'respawn':
        return this.show(t('axh.ban.respawn'), t('axh.ban.respawnSub'), 2.8);
      case 'win': {
        // Both keys need a twin in the texts that ends in `Sub`.
        const key = run.kr ? 'axk.ban.win' : 'axh.ban.win';
        return this.show(`🏆 ${t(key)}`, t(`${key}Sub`), 6);
      }
      case 'lose': {
        const why = event.why === 'time' ? 'axk.ban.time' : 'axk.ban.wipe';
        return this.show(`☠ ${t(why)}`, t('axk.ban.loseSub'), 6, true);
      }
      case 'ctl':
        return this.note(t('axh.note.ctl', { name: heroAt(run, event.slot)?.hero.spec.name ?? '' }));
      case 'cmd':
        return this.note(t('axh.note.cmd', { cmd: t(`axh.cmd.${event.cmd}`) }));
      case 'pickup':
        return this.pickup(run, event);
      case 'say':
        return this.say(run, event);
    }
  }

  private engage(run: TitanState, { id, arena }: { id: number; arena: number }): void {
    // The arena's own entry goes before the unit's kind, because a fight with guards is known by
    // the arena and has other texts. The unit is asked when the arena names nobody.
    const kind = currentLevel().arenas[arena]?.boss ?? unitById(run, id)?.foe?.def ?? '';
    const name = bossName(run, kind);
    if (kind === 'guards') this.show(`⚔️ ${t('axk.ban.engage', { name })}`, t('axk.ban.engageSub'), 3, true);
    else this.show(t('axh.ban.engage', { name }), t(`axb.title.${kind}`), 3, true);
  }

  private bossDead(run: TitanState, { arena }: { arena: number }) {
    const { arenas } = currentLevel();
    const kind = arenas[arena]?.boss ?? '';
    if (kind === 'guards') {
      return this.show(`🏆 ${t('axk.ban.down', { name: guardsName(run) })}`, t('axk.ban.downSub'), 3.5);
    }
    // Behind the last arena comes the portal: of three arenas, number 2 announces it, 0 and 1
    // don't. Guards have returned before this.
    const sub = arena === arenas.length - 1 ? 'axh.ban.portal' : 'axh.ban.bossdeadSub';
    this.show(`🏆 ${t('axh.ban.bossdead', { name: bossName(run, kind) })}`, t(sub), 3.5);
  }

  private pickup(run: TitanState, { id, it }: RunEventOf<'pickup'>): void {
    const hero = unitById(run, id)?.hero;
    if (!hero) return;
    const text = t('axi.got', { icon: itemIcon(it), item: itemName(it), hero: hero.spec.name });
    // A legendary find takes the large banner, even from one that still shows; other finds are
    // content with a note.
    if (itemOf(it)?.r === LEGENDARY) this.show(`🌟 ${t('axi.legend')}`, text, 2.6);
    else this.note(text);
  }
}
