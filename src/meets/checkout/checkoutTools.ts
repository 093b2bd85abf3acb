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
  openPage: openInAppBrowser,
  tellEventChange: (eventId, owner) => void refreshChangedMeetEvent(eventId, owner),
};
