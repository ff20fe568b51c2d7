/**
 * Panels are rebuilt as markup several times a second. The new markup is merged into the living nodes, so that the
 * field being typed in, scroll positions and unchanged nodes stay as they are.
 */

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement | HTMLOptionElement;

const isControl = (node: Element): node is Control =>
  node instanceof HTMLInputElement ||
  node instanceof HTMLTextAreaElement ||
  node instanceof HTMLSelectElement ||
  node instanceof HTMLOptionElement;

function morphAttributes(old: Element, fresh: Element): void {
  for (let i = old.attributes.length - 1; i >= 0; i--) {
    const name = old.attributes[i]?.name;
    if (name && !fresh.hasAttribute(name)) old.removeAttribute(name);
  }
  for (const { name, value } of fresh.attributes) {
    if (old.getAttribute(name) !== value) old.setAttribute(name, value);
  }
}

/** What the markup said about a control's state; the player's own input is kept while this doesn't change. */
const markupState = (node: Element) => ({
  value: node.getAttribute('value'),
  checked: node.hasAttribute('checked'),
  selected: node.hasAttribute('selected'),
});

function takeState(node: Control, before: ReturnType<typeof markupState>): void {
  const now = markupState(node);
  if (node instanceof HTMLInputElement) {
    if (now.value !== before.value) node.value = now.value ?? '';
    if (now.checked !== before.checked) node.checked = now.checked;
  } else if (node instanceof HTMLOptionElement && now.selected !== before.selected) node.selected = now.selected;
}

/** Merges a freshly built node into the one on the page. */
function morphElement(old: Node, fresh: Node): void {
  if (!(old instanceof Element) || !(fresh instanceof Element)) {
    if (old.nodeValue !== fresh.nodeValue) old.nodeValue = fresh.nodeValue;
    return;
  }
  const control = isControl(old) ? old : null;
  const before = control && markupState(control);
  const focused = old === document.activeElement;
  morphAttributes(old, fresh);
  if (old instanceof HTMLTextAreaElement) {
    const text = fresh.textContent ?? '';
    if (!focused && old.textContent !== text) {
      old.textContent = text;
      old.value = text;
    }
    return;
  }
  morphChildren(old, fresh);
  if (control && before && !focused) takeState(control, before);
}

/** A choice in a list is known by its value: what is chosen stays chosen when others come and go. */
const sameKind = (a: Node, b: Node): boolean =>
  a.nodeName === b.nodeName &&
  (!(a instanceof Element) || a.id === (b as Element).id) &&
  (!(a instanceof HTMLOptionElement) || a.value === (b as HTMLOptionElement).value);

/** The living node that a wanted one continues; those before it that went away may be skipped, at most `surplus`. */
function continued(from: ChildNode | null, wanted: Node, surplus: number): ChildNode | null {
  for (let node = from; node && surplus >= 0; node = node.nextSibling, surplus--) {
    if (sameKind(node, wanted)) return node;
  }
  return null;
}

/** The first of a new list counts as chosen, and would be so in the living one, too. */
function unpick(option: HTMLOptionElement): void {
  option.remove();
  option.selected = option.defaultSelected;
}

function morphChildren(old: Element, fresh: ParentNode): void {
  let at = old.firstChild;
  let surplus = old.childNodes.length - fresh.childNodes.length;
  const dropUntil = (end: ChildNode | null): void => {
    while (at && at !== end) {
      const next: ChildNode | null = at.nextSibling;
      at.remove();
      at = next;
      surplus--;
    }
  };
  for (const wanted of [...fresh.childNodes]) {
    const living = continued(at, wanted, Math.max(0, surplus));
    if (!living) {
      if (wanted instanceof HTMLOptionElement) unpick(wanted);
      old.insertBefore(wanted, at);
      surplus++;
      continue;
    }
    dropUntil(living);
    at = living.nextSibling;
    morphElement(living, wanted);
  }
  dropUntil(null);
}

/** Makes the content of a container equal to the markup. */
export function morphHtml(container: Element, markup: string): void {
  const sheet = document.createElement('template');
  sheet.innerHTML = markup;
  morphChildren(container, sheet.content);
}

const written = new WeakMap<Element, string>();
function isNew(element: Element, html: string): boolean {
  if (written.get(element) === html) return false;
  written.set(element, html);
  return true;
}

/** Writes markup only when it has changed, so that a button under the finger stays. */
export function writeHtml(element: Element, html: string): void {
  if (isNew(element, html)) element.innerHTML = html;
}

/** The same, and what the new markup still holds lives on. */
export function mergeHtml(element: Element, html: string): void {
  if (isNew(element, html)) morphHtml(element, html);
}
