import { toAccountKey } from '../services/authScope';
import { getSession } from '../services/sessionStore';

/** Where the key-value store keeps something of the member who is signed in; null when nobody is. */
export async function memberKey(prefix: string): Promise<string | null> {
  const email = toAccountKey((await getSession())?.email);
  return email ? prefix + encodeURIComponent(email) : null;
}
