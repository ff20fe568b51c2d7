import { esc } from '../../core/esc';
import { said, spoken } from '../../core/said';
import { lineText } from '../../core/state/log';
import type { City } from '../../core/types/city';
import { signUpOpen } from '../../game/online/entry';
import { call } from '../../net/api';
import type { FieldEntry, PvpState } from '../../net/records/pvp';
import { broughtHtml } from '../../windows/dialogs/newscard';
import { regainText } from '../../windows/kit/labels';
import { unsignedWeek } from '../../windows/pvp/field';
import type { Shell } from '../context';
import { gainsAtTheirPlace } from '../hud/speak';
import { awaited } from './fights';

/** The battles of a lord's alliance, and the board on which he watches them: at home, and while he visits another city. */

interface Board {
  /** What the server has told of them. */
  info(): PvpState | null;
  /** How the news is called that says what a battle has brought him. */
  nameOf(battle: number): string;
  missing(): void;
  /** Where he came from. */
  back?(): (() => void) | undefined;
}

interface FieldFilm {
  watch(battle: number): Promise<void>;
  /** Those that are being fought, then those to come. */
  fields(): FieldEntry[];
  /** The name of the news that the end of the battle before him will tell. */
  news(): string;
}

/**
 * Those of his alliance that are being fought, then those to come, but for one that he has `seen`. Where nobody has signed up it is
 * one only while he still can, or if others have declared it: the best of those who are attacked fight all the same.
 */
function fieldsOf(state: PvpState | null, seen: number, now: number): FieldEntry[] {
  const comes = ({ id, state: stage, signed, at, mine }: FieldEntry): boolean =>
    id !== seen && stage !== 'done' && (signed > 0 || mine === 'b' || (stage === 'open' && signUpOpen(at, now)));
  const fields = state ? [...state.fields, ...unsignedWeek(state)].filter(comes) : [];
  return fields.sort((a, b) => Number(b.state === 'live') - Number(a.state === 'live') || a.at - b.at);
}

/** What he has been told of it before, as his city's log still knows it. */
function loggedHtml({ log }: City, battle: number, now: number): string {
  const lines = log.filter(({ p }) => p?.['battle'] === battle);
  const [end] = lines;
  const n = end?.p?.['feud'];
  const feud = n ? [spoken(said(`result.feud.${end.kind === 'good' ? 'us' : 'them'}`, { n }))] : [];
  const texts = [...lines.map((line) => lineText(line) + regainText(line, now)), ...feud].map(
    (text) => `<small>${esc(text)}</small>`,
  );
  return texts.length ? `<p>${texts.join('<br>')}</p>` : '';
}

export function fieldFilm(shell: Shell, { info, nameOf, missing, back }: Board): FieldFilm {
  const { session, ui } = shell;
  /** Whoever watches a battle isn't called to it, and reads at its end what it has brought. */
  let seen = -1;
  const onBoard = (): boolean => ui.modalOpen && ui.modalBox.querySelector('#fwatch') !== null;
  const watched = (): number => (seen >= 0 && (onBoard() || ui.view.inBattle) ? seen : -1);
  /** Whoever reads it there has been told. */
  function brought(battle: number): string {
    const news = ui.desk.list.find(({ k }) => k === nameOf(battle));
    if (!news)
      return ui.watching === null && ui.home.realm ? loggedHtml(ui.home.realm, battle, session.serverNow()) : '';
    ui.heard(news.k);
    return broughtHtml(gainsAtTheirPlace(ui, news));
  }
  return {
    async watch(id) {
      const battle = await awaited(shell, call('loadFieldFight', { id }));
      const entry = info()?.fields.find((field) => field.id === id);
      if (battle.err !== undefined) {
        missing();
        return;
      }
      seen = id;
      shell.fights?.board(battle, entry?.mine === 'b' ? 1 : 0, back?.(), () => brought(id));
    },
    fields: () => fieldsOf(info(), watched(), session.serverNow()),
    news() {
      // Battles that he watches later have news of their own.
      if (!onBoard() && !shell.fights?.films) seen = -1;
      return seen < 0 ? '' : nameOf(seen);
    },
  };
}
