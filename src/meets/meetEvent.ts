/** The member's place at an event. */
interface MeetRegistration {
  /** "confirmed", "payment_pending", "waitlisted" and others: compare it trimmed and in lower case. */
  status?: string | null;
  ticket_available?: boolean | null;
  /** "gender_balance" while the member waits for a balanced list. */
  waitlist_type?: string | null;
}

/** An event of the service or a meetup that a member hosts. Times are ISO 8601 texts. */
export interface MeetEvent {
  id: number;
  title: string;
  description?: string | null;
  summary?: string | null;
  starts_at: string;
  ends_at?: string | null;
  city: string;
  /** The area told before booking. */
  public_location?: string | null;
  /** The exact venue, for members whose place is confirmed. */
  venue_name?: string | null;
  venue_address?: string | null;
  latitude?: number | null;
  longitude?: number | null;
  cover_image_url?: string | null;
  /** "published" while it is listed and running. */
  status: string;
  seats_remaining: number;
  /** What this member pays. */
  viewer_quote?: { label?: string | null; price_cents?: number | null; currency?: string | null } | null;
  registration?: MeetRegistration | null;
  /** "claim", "pay", "event_waitlist", "cancel". */
  allowed_actions?: string[] | null;
  block_reason?: string | null;
  is_member_meetup: boolean;
  is_host: boolean;
  host?: { user_id: number; name: string; is_verified: boolean } | null;
  /** Null: the chat can't be entered. Missing: the member's place decides. */
  group_chat?: 'open' | 'verify' | null;
  group_chat_enabled?: boolean | null;
}
