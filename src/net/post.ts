import { server } from './address';
import type { Calls } from './calls';

/**
 * Leaves a note with the server: nobody waits for an answer, it may outlive the page, and without `token` it doesn't say who
 * plays. True once it has arrived.
 */
export async function post<N extends 'usageEvents' | 'forgetDevice' | 'errorReport'>(
  name: N,
  note: Calls[N]['args'],
  token = '',
): Promise<boolean> {
  try {
    const response = await fetch(`${server.base}/api/op/${name}`, {
      method: 'POST',
      // For plain text the browser doesn't ask another host first whether it may send it.
      headers: { 'content-type': 'text/plain', ...(token && { authorization: `Bearer ${token}` }) },
      body: JSON.stringify(note),
      keepalive: true,
    });
    return response.ok;
  } catch {
    return false;
  }
}
