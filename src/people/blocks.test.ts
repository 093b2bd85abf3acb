/*
 * Checks that the phone's list of hidden people follows the service without ever losing a block by
 * accident. The table covers what the two calls send and how replies are read; the tests below
 * follow the effect on the feed store. That store and the reply cache outlive a single test, so
 * both are emptied before each one.
 */
import { testEndpoints } from '../services/api/scriptedEndpoints';
import { clearApiCache, getCached } from '../services/requests/apiCache';
import { holdService, playService, reply } from '../services/requests/scriptedService';
import { blockUser, syncBlockedRelationshipCache } from './blocks';
import { getBlockedUserIds, replaceBlockedUsers } from './feedStore';

// The untidy reply shows how ids are read: '3' becomes 3, 'x' and null fall away, the second 2 is
// dropped, and a missing list counts as empty.
testEndpoints([
  {
    name: 'syncBlockedRelationshipCache',
    call: syncBlockedRelationshipCache,
    asks: 'GET /blocks/relationships',
    reply: { blocked_ids: [2, '3', 'x', null, 2], blocked_by_ids: [4] },
    gives: { blocked_ids: [2, 3], blocked_by_ids: [4], blocked_relationship_ids: [] },
    failure: 'Failed to load block list',
    words: 'readable',
  },
  {
    name: 'blockUser',
    call: () => blockUser(2, ''),
    asks: 'POST /blocks',
    sends: { blocked_id: 2, reason: 'blocked_from_profile' },
    failure: 'Block failed',
  },
]);

describe('whom the phone hides', () => {
  beforeEach(() => {
    jest.useRealTimers();
    clearApiCache();
    replaceBlockedUsers([]);
  });

  const relationships = { blocked_ids: [2, 3], blocked_by_ids: [4], blocked_relationship_ids: [3, 5] };

  test('the phone hides whom the service says to hide', async () => {
    replaceBlockedUsers([9]);
    playService(() => reply(200, relationships));
    await expect(syncBlockedRelationshipCache()).resolves.toEqual(relationships);
    // The two lists are joined and 3 appears once. The 9 from before is gone, and 4, who is only
    // in blocked_by_ids, isn't added.
    expect(getBlockedUserIds().sort()).toEqual([2, 3, 5]);

    clearApiCache();
    playService(() => reply(200, { blocked_by_ids: [4] }));
    await syncBlockedRelationshipCache();
    expect(getBlockedUserIds()).toEqual([]);
  });

  test.each(['<html>', '[2]', 'null', '{"blocked_ids":7}', '{"blocked_ids":[],"blocked_relationship_ids":"9"}'])(
    'a list of blocks that reads %s brings nobody back',
    async (body) => {
      replaceBlockedUsers([9]);
      playService(() => reply(200, body));
      await expect(syncBlockedRelationshipCache()).rejects.toThrow('Failed to load block list');
      expect(getBlockedUserIds()).toEqual([9]);
      // A failed reply must not be cached, or the next sync could take it for an answer.
      expect(getCached('/blocks/relationships')).toBeNull();
    },
  );

  test('who is blocked while an older list is on its way stays blocked', async () => {
    const { next } = holdService();
    const sync = syncBlockedRelationshipCache();
    const older = await next('GET /blocks/relationships');
    const block = blockUser(6);
    await (await next('POST /blocks')).answer(200, {});
    await block;
    // The list was asked for before the block, so it lacks 6. The block has changed the cache
    // generation meanwhile, so the sync leaves the store alone.
    await older.answer(200, relationships);
    await sync;
    expect(getBlockedUserIds()).toEqual([6]);
  });
});
