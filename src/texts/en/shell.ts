/**
 * English messages for moments when the game can't draw, load or open something: WebGL is missing,
 * the browser is too old, a view fails, or the device takes the graphics away. The start screen's
 * table includes them, since they may be needed before the other texts arrive. None takes a value.
 */
export const shell: Readonly<Record<string, string>> = {
  'shell.noGraphics':
    'This browser cannot draw the city: its 3D graphics (WebGL) are switched off or missing. Turn on hardware acceleration in its settings, or play in another browser. Your city is safe on the server.',
  'shell.oldBrowser':
    'This browser is too old for the game. Update it, or the system of your device, or play in another browser. Your city is safe on the server.',
  'shell.noView': 'This view can’t be shown right now. Check your connection and try again.',
  'shell.onWay': 'Still loading. One moment, please.',
  'shell.lost.title': '🖥️ The picture is gone',
  'shell.lost.text':
    'Your device has taken the graphics away from the game. Your city is safe and lives on; load it again to see it.',
  'shell.lost.again': 'Load again',
  'shell.noCity': 'The city could not be opened. It is safe on the server; try again.',
};
