import { cxDesc, cxDescState, cxInfoButton } from './kit';

/** The frame of every dialog in which heroes or parties are picked. All fields are markup. */
interface PickDialog {
  title: string;
  chips?: string;
  desc?: string;
  /** A filter under the description. */
  bar?: string;
  cards: string;
  /** Stands in place of the cards when there are none. */
  empty?: string;
  /** What has been picked so far. */
  sum?: string;
  acts: string;
}

export function pickDialogHtml({ title, chips, desc = '', bar = '', cards, empty = '', sum = '', acts }: PickDialog) {
  const head = `<div class="cxmh"><b>${title}</b>${chips ? `<span class="cxdcs">${chips}</span>` : ''}${cxInfoButton(cxDescState.on)}</div>`;
  const list = cards ? `<div class="cxcg cxpick">${cards}</div>` : `<p class="muted">${empty}</p>`;
  return `${head}${cxDesc(desc)}${bar}<div class="cxpkl">${list}</div><div class="cxpkf"><span class="cxdcs">${sum}</span><span class="acts">${acts}</span></div>`;
}
