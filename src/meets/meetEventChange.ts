import { bumpMeetDataGeneration, captureMeetDataGeneration, isMeetPlaceUnchanged } from './meetGenerations';
import { fetchMeetEvent } from './meetsApi';
import { upsertMeetEvent } from './meetsStore';

/** The member's place at an event has changed: older answers about it no longer count, and a new one is fetched. */
export async function refreshChangedMeetEvent(eventId: number, owner: string): Promise<void> {
  bumpMeetDataGeneration(owner, eventId);
  const stamp = captureMeetDataGeneration(owner, eventId);
  try {
    const event = await fetchMeetEvent(eventId, owner);
    if (isMeetPlaceUnchanged(stamp)) upsertMeetEvent(owner, event);
  } catch {
    // The event's screen and the tab ask again when they come to the front.
  }
}
