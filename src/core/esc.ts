const MARKUP: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Makes a text that a player or the server wrote safe to stand in markup and in attributes. */
export function esc(text: unknown): string {
  return String(text ?? '').replace(/[&<>"']/g, (sign) => MARKUP[sign] ?? sign);
}
