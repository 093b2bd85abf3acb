import { quietly } from '../device/localStore';
import { forSameMember } from '../services/session/sameMember';
import { clearFeedData } from './feedStore';

/** For a change after which the service shows the member other people: once it is taken, the deck starts anew. */
export async function withNewDeck<Result>(change: Promise<Result>): Promise<Result> {
  const follow = forSameMember();
  const result = await change;
  follow(() => quietly(clearFeedData));
  return result;
}
