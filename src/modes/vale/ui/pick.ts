/*
 * Lets the lord choose a party and a difficulty before a run. The candidates come from both
 * cities; each press changes the choice held in openHeroPick, saves it and redraws the whole
 * dialog from it. The order of the chosen keys is the order of the places. Before each change the
 * candidates are read anew, so the choice never rests on an old list. Only a full party reaches
 * onStart, and if another run would be replaced, only at the second press in a row.
 */
import { heroPicture } from '../../../art/pictures/lord';
import { askPictures } from '../../../art/pictures/pictures';
import type { CueName } from '../../../art/sound/cues';
import { esc } from '../../../core/esc';
import { holdCityFactors, releaseCityFactors } from '../../../core/formulas/formulas';
import { capital, fmtNum, inWords, t } from '../../../core/i18n';
import { firstName } from '../../../core/tables/names';
import type { City } from '../../../core/types/city';
import type { Hero } from '../../../core/types/hero';
import { TITAN_BOSSES } from '../../../game/vale/foes';
import { lineup, VALE_PARTY } from '../../../game/vale/lineup';
import { type Role, roleOf } from '../../../game/vale/party';
import { heroSpec } from '../../../game/vale/spec';
import { cxCard, cxChip, cxDesc, type Grey, sureLabel, textButton } from '../../../windows/kit/kit';
import { morphHtml } from '../../../windows/kit/morph';
import { onPress } from '../../../windows/press';
import { pickMemory, pickOf, rememberPicks, runTimeText, type ValePick, valeRecord } from '../records';
import { classIcon } from './hudhtml';
import { titanPicture } from './names';

/** Before a run: whom the lord takes along, and how hard it shall be. */

const DIFFICULTIES = [0, 1, 2, 3] as const;

interface PickHost {
  root(): City;
  /** Shows a dialog; gives its box. */
  openModal(html: string): HTMLElement;
  sfx(cue: CueName): void;
  toast(text: string): void;
}

interface Candidate {
  /** City and hero. */
  readonly key: string;
  /**
   * 0 is the root city, 1 its realm.
   */
  readonly city: 0 | 1;
  readonly hero: Hero;
  readonly power: number;
  readonly role: Role;
  readonly heals: boolean;
}

/** Everybody who may come, the strongest first. */
export function pickCandidates(root: City): Candidate[] {
  const found = ([0, 1] as const).flatMap((city) => {
    const home = city === 1 ? root.realm : root;
    // Without a realm only the root city's heroes are offered.
    if (!home) return [];
    // What the city adds isn't worked out again for each of them.
    holdCityFactors(home);
    // Every hold must be followed by its release. The returns inside leave only the inner
    // callback, so they don't skip it.
    const here = home.heroes.flatMap((hero) => {
      const spec = heroSpec(root, city, hero.id);
      // A hero for whom no spec can be made isn't offered.
      if (!spec) return [];
      return {
        key: `${city}:${hero.id}`,
        city,
        hero,
        power: Math.round(spec.power),
        role: roleOf(spec),
        heals: spec.role === 'heal',
      };
    });
    releaseCityFactors();
    return here;
  });
  return found.sort((a, b) => b.power - a.power);
}

/**
 * A place of -1 means not chosen. Such a card turns grey once the party is full, while chosen ones
 * stay open to presses so that a place can be freed.
 */
function card({ key, city, hero, power }: Candidate, place: number, full: boolean): string {
  const state = t(`ax.hs.${hero.state}`);
  const about = `⚡${fmtNum(power)} · ${t(`ax.city.${city}`)}<br><small>${state}</small>`;
  const face = heroPicture(classIcon(hero.cls), hero.cls, hero.name, hero.skin);
  return cxCard('pick', key, face, esc(hero.name), about, {
    at: 'axp',
    on: place >= 0,
    sub: `${t('ui.common.lvShort')} ${hero.level}`,
    tag: place >= 0 ? place + 1 : '',
    dis: place < 0 && full && t('ax.pick.full', { n: VALE_PARTY }),
  });
}

/** The four as they will go, each with what he does for the others; a press sends him home. */
function party(candidates: readonly Candidate[], chosen: readonly string[]): string {
  // Always as many slots as the party has places. Past the end of the choice the key is undefined,
  // which matches nobody and leaves the slot empty.
  const slots = Array.from({ length: VALE_PARTY }, (_, place) => {
    const one = candidates.find(({ key }) => key === chosen[place]);
    if (!one) return '<span class="axf-slot"><i></i></span>';
    const { key, hero, role } = one;
    const face = heroPicture(classIcon(hero.cls), hero.cls, hero.name, hero.skin);
    // Carries the same action and value as the hero's card, so both take the one path through
    // press, which removes a key already chosen.
    return `<button class="axf-slot" data-axp="pick" data-v="${key}"><i>${face}</i><b>${esc(firstName(hero.name))}</b><small>${t(`ax.role.${role}`)}</small></button>`;
  });
  return `<div class="axf-four">${slots.join('')}</div>`;
}

/** What he has done at a level, or whom it is for: foes are as strong as the party, and only skill tells. */
function recordText(diff: number): string {
  const { best, wins, runs, bosses } = valeRecord(diff);
  // A win outranks everything else; runs without one show how many there were and the bosses
  // count.
  if (wins > 0) return `🏆 ${runTimeText(best)} · ${wins}✓`;
  if (runs > 0) return t('ax.pick.recRuns', { n: runs, b: bosses });
  return t(`ax.pick.for.${diff}`);
}

const button = (name: string, label: string, dis: Grey = false, cls = '', sure = false): string =>
  textButton('axp', name, '', label, { cls, dis, sure });

/** `asks`: a run that waits for its lord is given up with the next press. */
function pickHtml(candidates: readonly Candidate[], chosen: readonly string[], diff: number, asks: boolean): string {
  const full = chosen.length === VALE_PARTY;
  const count = cxChip('👥', `${chosen.length}/${VALE_PARTY}`, t('ax.pick.count'), full ? 'good' : 'bad');
  const head = `<div class="cxmh"><b>${t('ax.title')}</b><span class="cxdcs"><span class="cxdc axf-badge">🧪 ${t('ax.test')}</span>${count}</span></div>`;
  const cards = candidates.map((one) => card(one, chosen.indexOf(one.key), full)).join('');
  // Without cards this is the empty string, so no empty frame is drawn.
  const list = cards && `<div class="cxcg cxpick">${cards}</div>`;
  const few = candidates.length < VALE_PARTY;
  const go = `▶ ${t('ax.pick.go')}`;
  const note = t(few ? 'ax.pick.need' : 'ax.pick.any', { n: VALE_PARTY });
  const levels = DIFFICULTIES.map(
    (n) =>
      `<button class="${n === diff ? 'on' : ''}" data-axp="diff" data-v="${n}"><b${n === 3 ? ' class="bad"' : ''}>${t(`ax.diff.${n}`)}</b><small>${recordText(n)}</small></button>`,
  );
  const { bosses } = valeRecord(diff);
  // The record holds a number, not names, so the first ones in the table light up: with 2, the
  // first and second.
  const titans = Object.values(TITAN_BOSSES).map(
    ({ id }, n) =>
      `<span class="axf-boss${n < bosses ? ' ok' : ''}"><i>${titanPicture(id)}</i><small>${t(`axb.boss.${id}`)}</small></span>`,
  );
  // The start button is grey, with the reason as its text, until the party is full. After a first
  // press that would replace a run, its label asks whether that run is really over.
  const foot = [
    button('auto', `⚡ ${t('ax.pick.auto')}`, candidates.length < VALE_PARTY),
    button('clear', t('ax.pick.clear'), chosen.length === 0),
    `<button class="btn" data-act="closeModal">${t('ax.pick.cancel')}</button>`,
    button(
      'go',
      asks ? sureLabel(t('ax.pick.over'), go) : go,
      !full && t('ax.pick.four', { n: VALE_PARTY }),
      'gold',
      asks,
    ),
  ];
  return `${head}${cxDesc(capital(t('ax.pick.desc', { n: inWords(VALE_PARTY), bosses: inWords(Object.keys(TITAN_BOSSES).length) })))}<div class="axf-cols"><div class="cxpkl"><p class="muted${few ? ' axf-need' : ''}">${note}</p>${list}</div>${party(candidates, chosen)}<div class="axf-seg">${levels.join('')}<div class="axf-foes">${titans.join('')}</div></div></div><div class="cxpkf"><span class="acts">${foot.join('')}</span></div>`;
}

/** `replaces`: another run still waits, and this one takes its place. */
export function openHeroPick(
  host: PickHost,
  replaces: boolean,
  onStart: (picks: readonly ValePick[], diff: number) => void,
): void {
  const memory = pickMemory();
  // True only between a first press on start and whatever press comes next.
  let asks = false;
  let diff: number = memory.d;
  let chosen: string[] = [];
  const content = document.createElement('div');
  content.className = 'axf-pick';

  /** Whoever has left since is no longer chosen. */
  const look = (keys: readonly string[]): Candidate[] => {
    const candidates = pickCandidates(host.root());
    // The set drops repeated keys and keeps the first of each in order, so places stay as they
    // were and later heroes move up when one is missing.
    chosen = [...new Set(keys)].filter((key) => candidates.some((one) => one.key === key)).slice(0, VALE_PARTY);
    return candidates;
  };
  const draw = (candidates: readonly Candidate[]): void => {
    // The content element stays the same through every redraw, which is why one listener on it is
    // enough.
    morphHtml(content, pickHtml(candidates, chosen, diff, asks));
    askPictures(content);
  };

  function press(action: string, value: string) {
    // Done before anything else: a hero may have left while the dialog was open, and the cases
    // below count on a choice that still holds.
    const candidates = look(chosen);
    // The question is taken back on every press and its old value kept for this one. Start, then
    // another hero, then start asks again.
    const asked = asks;
    asks = false;
    // Redraws even though nothing was chosen, so that heroes dropped just now disappear. The
    // choice isn't saved here.
    const refuse = (): void => {
      host.sfx('error');
      draw(candidates);
    };
    switch (action) {
      case 'pick':
        // Removing comes first, so it works with a full party too. A hero is added only if there
        // is room and he is still among the candidates.
        if (chosen.includes(value)) chosen = chosen.filter((key) => key !== value);
        else if (chosen.length < VALE_PARTY && candidates.some(({ key }) => key === value)) chosen.push(value);
        else return refuse();
        break;
      case 'auto':
        chosen = lineup(candidates).map(({ key }) => key);
        break;
      case 'clear':
        chosen = [];
        break;
      case 'diff':
        // A value that fits no level falls back to 1.
        diff = DIFFICULTIES.find((n) => String(n) === value) ?? 1;
        break;
      case 'go':
        // The button may have been drawn for a full party of whom one has left since, so the
        // number is checked again here.
        if (chosen.length !== VALE_PARTY) {
          host.toast(t('ax.gone'));
          return refuse();
        }
        // Only breaks, so the choice is saved and the dialog redrawn with the question on the
        // button.
        if (replaces && !asked) {
          asks = true;
          break;
        }
        rememberPicks(chosen.map(pickOf), diff);
        host.sfx('click');
        // Returns past the redraw below; what becomes of the dialog is left to the caller.
        return onStart(chosen.map(pickOf), diff);
    }
    host.sfx('click');
    rememberPicks(chosen.map(pickOf), diff);
    draw(candidates);
  }

  // Last time's party is filled in, less those no longer there.
  const candidates = look(memory.p);
  const box = host.openModal('');
  // To lay out so many names takes longer than a frame: the list has one of its own, and only then is all of it seen.
  box.classList.add('cxpkbox', 'axf-coming');
  // The first callback runs before the next frame is painted, the second before the one after.
  // Taking the class off in a single one would let the full layout fall into the very first frame.
  requestAnimationFrame(() => requestAnimationFrame(() => box.classList.remove('axf-coming')));
  box.append(content);
  onPress(content, 'axp', press);
  draw(candidates);
}
