import { quietly } from '../device/localStore';
import { forSameMember } from '../services/session/sameMember';
import { clearFeedData } from './feedStore';

/** Starts the deck anew once a change is taken after which the service shows the member other people. */
export async function withNewDeck<Result>(change: Promise<Result>): Promise<Result> {
  const follow = forSameMember();
  const result = await change;
  follow(() => quietly(clearFeedData));
  return result;
}
