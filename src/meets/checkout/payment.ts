import { PAYMENT_GATEWAY_HOST } from '../../config';
import type { ApiError } from '../../services/requests/apiErrors';
import { decimal, recordOrEmpty, textOrEmpty } from '../../services/requests/replyShapes';

export type PaymentMethod = 'ecocash' | 'onemoney' | 'web';

/** What starts a payment. Sent again, it must stay the same in every field: the service knows the payment by it. */
export interface MeetPaymentRequest {
  method: PaymentMethod;
  phone: string;
  recoveryToken: string;
  /** In dollars, as the member saw it. */
  expectedAmount: number;
}

/**
 * What the service says of a ticket's payment, in a reply or in a refusal. Texts are trimmed and empty when there are
 * none; addresses are null when there are none.
 */
export interface MeetPaymentResponse {
  reference: string;
  poll_url: string | null;
  redirect_url: string | null;
  /** In lower case. */
  status: string;
  message: string;
  instructions: string;
  /** In dollars. */
  amount: number | null;
  method: string;
  /** In lower case. */
  payment_type: string;
  found: boolean;
  paid: boolean;
  retry_allowed: boolean;
  retry_same_request_allowed: boolean;
  retry_after_seconds: number;
  reconciliation_pending: boolean;
  reconciliation_required: boolean;
  reconcile_reference_only: boolean;
}

export function readMeetPayment(reply: unknown): MeetPaymentResponse {
  const fields = recordOrEmpty(reply);
  const words = (name: string) => textOrEmpty(fields[name]).trim();
  const amount = decimal(fields.amount) ?? 0;
  return {
    reference: words('reference'),
    poll_url: words('poll_url') || null,
    redirect_url: words('redirect_url') || null,
    status: words('status').toLowerCase(),
    message: words('message'),
    instructions: words('instructions'),
    amount: amount > 0 ? amount : null,
    method: words('method').toLowerCase(),
    payment_type: words('payment_type').toLowerCase(),
    found: Boolean(fields.found),
    paid: Boolean(fields.paid),
    // These two let money move again: nothing but the plain word counts.
    retry_allowed: fields.retry_allowed === true,
    retry_same_request_allowed: fields.retry_same_request_allowed === true,
    retry_after_seconds: decimal(fields.retry_after_seconds) ?? 0,
    reconciliation_pending: Boolean(fields.reconciliation_pending),
    reconciliation_required: Boolean(fields.reconciliation_required),
    reconcile_reference_only: fields.reconcile_reference_only === true,
  };
}

/** Addresses that lead elsewhere than to the gateway are dropped. */
export function withSafeMeetPaynowUrls<Payment extends Pick<MeetPaymentResponse, 'poll_url' | 'redirect_url'>>(
  payment: Payment,
): Payment {
  const safe = (address: string | null) => (isUsableMeetPaynowUrl(address) ? address : null);
  return { ...payment, poll_url: safe(payment.poll_url), redirect_url: safe(payment.redirect_url) };
}

/** The payment went through and brought the seat. */
export const isSeatStatus = (status: string): boolean => status === 'confirmed' || status === 'checked_in';

const ENDED_STATUSES = ['cancelled', 'disputed', 'error', 'expired', 'failed', 'invalid', 'refunded'];

type MeetVerification = 'confirmed' | 'review' | 'terminal' | 'pending';

/** A paid payment without a seat is for Livoza's staff; it never counts as ended. */
export function classifyMeetVerification({ paid, status }: MeetPaymentResponse): MeetVerification {
  if (paid) return isSeatStatus(status) ? 'confirmed' : 'review';
  return ENDED_STATUSES.includes(status) ? 'terminal' : 'pending';
}

type MeetRecovery = 'none' | 'retry' | 'reconciling' | 'recoverable';

/** What the service knows of an earlier payment for the event. */
export function classifyMeetRecovery(payment: MeetPaymentResponse): MeetRecovery {
  if (!payment.found) return 'none';
  if (payment.retry_allowed) return 'retry';
  const isInDoubt = payment.reconciliation_pending || payment.reconciliation_required;
  return isInDoubt || !payment.poll_url || !payment.reference ? 'reconciling' : 'recoverable';
}

const PASSING_STATUSES = [408, 425, 429];

/** Whether the same question may simply be asked again later: anything but the service's own refusal. */
export function isRetryableMeetPaymentError(error: unknown): boolean {
  const status = Number((error as Partial<ApiError> | null)?.status);
  return !(status > 0) || status >= 500 || PASSING_STATUSES.includes(status);
}

const GATEWAY_HOST = PAYMENT_GATEWAY_HOST.trim().toLowerCase().replace(/\.$/, '');

/** Whether an address may be sent to the service or opened: https, on the gateway's own host, with nothing hidden. */
export function isUsableMeetPaynowUrl(address: unknown, gatewayHost = GATEWAY_HOST): address is string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: parsers drop them, so that an address reads as another.
  if (!gatewayHost || typeof address !== 'string' || address !== address.trim() || /[\\\u0000-\u001f]/.test(address)) {
    return false;
  }
  try {
    const { protocol, username, password, hostname, port } = new URL(address);
    const host = hostname.toLowerCase().replace(/\.$/, '');
    return (
      protocol === 'https:' &&
      !username &&
      !password &&
      (host === gatewayHost || host.endsWith(`.${gatewayHost}`)) &&
      (port === '' || port === '443')
    );
  } catch {
    return false;
  }
}
