import { UI_LANG } from '../../core/i18n';
import { clamp } from '../../core/math';
import { nativeBuild } from '../../settings/power';
import { GOOGLE_CLIENT_ID } from './buildsettings';

/** Sign-in with a Google account: by Google's own button in a browser, by the app shell's plug-in on a phone. */

const SCRIPT = 'https://accounts.google.com/gsi/client';

interface GoogleIdentity {
  initialize(options: Readonly<Record<string, unknown>>): void;
  renderButton(parent: HTMLElement, options: Readonly<Record<string, unknown>>): void;
}

interface SocialLogin {
  initialize(options: { google: { webClientId: string } }): Promise<unknown>;
  login(request: { provider: 'google'; options: object }): Promise<{ result?: { idToken?: string | null } }>;
}

const page = globalThis as {
  google?: { accounts?: { id?: GoogleIdentity } };
  appShell?: { plugins?: { SocialLogin?: SocialLogin } };
};

interface GoogleHandlers {
  taken(credential: string): void;
  failed(): void;
}

export const googleOffered = (): boolean =>
  GOOGLE_CLIENT_ID !== '' && (!nativeBuild || page.appShell?.plugins?.SocialLogin !== undefined);

// In a browser

let identity: Promise<GoogleIdentity> | null = null;
/** Google knows one listener a page: the button shown last. */
let listener: GoogleHandlers | null = null;

async function loadScript(): Promise<GoogleIdentity> {
  const script = document.createElement('script');
  script.src = SCRIPT;
  script.async = true;
  await new Promise((loaded, failed) => {
    script.onload = loaded;
    script.onerror = () => failed(new Error('gis'));
    document.head.append(script);
  });
  const id = page.google?.accounts?.id;
  if (!id) throw new Error('gis');
  id.initialize({
    client_id: GOOGLE_CLIENT_ID,
    ux_mode: 'popup',
    auto_select: false,
    use_fedcm_for_button: true,
    callback: ({ credential }: { credential: string }) => listener?.taken(credential),
  });
  return id;
}

function loadGoogleIdentity(): Promise<GoogleIdentity> {
  identity ??= loadScript().catch((error) => {
    identity = null;
    throw error;
  });
  return identity;
}

async function browserButton(box: HTMLElement, handlers: GoogleHandlers): Promise<void> {
  listener = handlers;
  try {
    const id = await loadGoogleIdentity();
    if (!box.isConnected) return;
    id.renderButton(box, {
      type: 'standard',
      theme: 'filled_black',
      size: 'large',
      text: 'continue_with',
      shape: 'pill',
      locale: UI_LANG,
      width: clamp(box.clientWidth, 200, 400),
    });
  } catch {
    box.remove();
  }
}

// In the app shell

let ready: Promise<unknown> | null = null;

async function nativeGoogleSignIn(): Promise<string> {
  const plugin = page.appShell?.plugins?.SocialLogin;
  if (!plugin) throw new Error('The app shell has no social login.');
  ready ??= plugin.initialize({ google: { webClientId: GOOGLE_CLIENT_ID } }).catch((error) => {
    ready = null;
    throw error;
  });
  await ready;
  const { result } = await plugin.login({ provider: 'google', options: {} });
  if (!result?.idToken) throw new Error('Google gave no token.');
  return result.idToken;
}

const MARK =
  '<svg viewBox="0 0 48 48" aria-hidden="true"><path fill="#ea4335" d="M24 9.5c3.5 0 6.7 1.2 9.2 3.6l6.9-6.9C35.9 2.4 30.5 0 24 0 14.6 0 6.5 5.4 2.6 13.2l8 6.2C12.4 13.7 17.7 9.5 24 9.5z"/><path fill="#4285f4" d="M47 24.6c0-1.6-.2-3.1-.4-4.6H24v9h12.9c-.6 3-2.3 5.5-4.8 7.2l7.7 6C44.4 38 47 31.8 47 24.6z"/><path fill="#fbbc05" d="M10.5 28.6A14.5 14.5 0 0 1 10.5 19.4l-8-6.2a24 24 0 0 0 0 21.6z"/><path fill="#34a853" d="M24 48c6.5 0 11.9-2.1 15.9-5.8l-7.7-6c-2.2 1.5-4.9 2.3-8.2 2.3-6.3 0-11.6-4.2-13.5-9.9l-8 6.2C6.5 42.6 14.6 48 24 48z"/></svg>';

function nativeButton(box: HTMLElement, label: string, handlers: GoogleHandlers): void {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'gbtn';
  button.innerHTML = `${MARK}<span></span>`;
  button.querySelector('span')?.append(label);
  button.addEventListener('click', async () => {
    button.disabled = true;
    try {
      handlers.taken(await nativeGoogleSignIn());
    } catch (error) {
      if (!/cancel/i.test(String((error as Error)?.message))) {
        console.warn('Google sign-in failed:', error);
        handlers.failed();
      }
    } finally {
      button.disabled = false;
    }
  });
  box.append(button);
}

export function googleButton(box: HTMLElement, label: string, handlers: GoogleHandlers): void {
  if (nativeBuild) nativeButton(box, label, handlers);
  else void browserButton(box, handlers);
}

/** A first idea for the user name of somebody whom only Google knows; the server alone checks the credential. */
export function googleName(credential: string): string {
  try {
    const body = (credential.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/');
    const bytes = Uint8Array.from(atob(body), (sign) => sign.charCodeAt(0));
    const { given_name: given, name } = JSON.parse(new TextDecoder().decode(bytes)) as Record<string, unknown>;
    return typeof given === 'string' ? given : typeof name === 'string' ? name : '';
  } catch {
    return '';
  }
}
