import { HOUR_MS } from '../../../src/core/spans';
import { ALLY_ABOUT_MAX, ALLY_RULES_MAX } from '../../../src/game/online/alliance';
import { statements } from '../../statements';
import { isRude } from '../accounts/rude';
import { allowed } from '../attempts';
import { type AllyActs, type AllyDesk, forStaff, wordsOf } from './desk';

/** What an alliance writes over its door, on its wall and above its chat. */

/** How often the members hear of new rules. */
const RULES_TOLD = { most: 1, within: HOUR_MS } as const;

type WordActs = Pick<AllyActs, 'rules' | 'profile' | 'pin' | 'unpin'>;

export function openWords(desk: AllyDesk): WordActs {
  const { db, play, members, chat, changed } = desk;
  const { change } = statements(db);
  const setRules = change('UPDATE alliances SET rules = ?, rulesBy = ?, rulesAt = ? WHERE id = ?');
  const setProfile = change('UPDATE alliances SET about = ?, req = ? WHERE id = ?');
  const setPin = change('UPDATE alliances SET pin = ? WHERE id = ?');

  const rules: WordActs['rules'] = forStaff(desk, (me, args) => {
    if (chat.peace.muted(me.id)) return 'muted';
    const text = wordsOf(args.rules, ALLY_RULES_MAX, true);
    if (isRude(text)) return 'words';
    if (text === members.alliance(me.ally)?.rules) return undefined;
    play.together(() => {
      setRules(text, me.name, Date.now(), me.ally);
      if (allowed(`ally rules ${me.ally}`, RULES_TOLD))
        chat.say(me.ally, text ? 'ally.sys.rules' : 'ally.sys.rulesOff', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  const profile: WordActs['profile'] = forStaff(desk, (me, { about, req }) => {
    if (chat.peace.muted(me.id)) return 'muted';
    const text = wordsOf(about, ALLY_ABOUT_MAX, true);
    if (isRude(text)) return 'words';
    setProfile(text, req, me.ally);
    changed(me.ally);
    return undefined;
  });

  const pin: WordActs['pin'] = forStaff(desk, (me, { msg }) => {
    const line = chat.line(msg, me.ally);
    if (!line) return 'nomsg';
    play.together(() => {
      setPin(JSON.stringify(line), me.ally);
      chat.say(me.ally, 'ally.sys.pinned', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  const unpin = forStaff(desk, (me) => {
    if (!members.alliance(me.ally)?.pin) return 'nomsg';
    play.together(() => {
      setPin(null, me.ally);
      chat.say(me.ally, 'ally.sys.unpinned', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  return { rules, profile, pin, unpin };
}
