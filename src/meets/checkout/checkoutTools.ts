import { isMemberThere, showAlert } from '../../device/alert';
import { openInAppBrowser } from '../../device/inAppBrowser';
import { refreshChangedMeetEvent } from '../meetEventChange';
import * as meetsApi from '../meetsApi';
import type { CheckoutTools } from './checkoutContext';
import { paymentRecords } from './paymentRecord';

/** What a checkout works with on a member's phone. */
export const checkoutTools: CheckoutTools = {
  clock: {
    now: Date.now,
    wake(work, ms) {
      const timer = setTimeout(work, ms);
      return () => clearTimeout(timer);
    },
  },
  service: meetsApi,
  records: paymentRecords,
  startsUnderWay: new Set(),
  refusals: new Map(),
  visited: new Set(),
  async openPage(url) {
    // The service can answer when they have left: the page would lie over the lock, or Android would drop it.
    if (!isMemberThere()) throw new Error('The member is away.');
    await openInAppBrowser(url);
  },
  tell: showAlert,
  tellEventChange: (eventId, owner) => void refreshChangedMeetEvent(eventId, owner),
};
