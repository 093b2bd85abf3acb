/** The service's record of an account's standing. */
export interface AccountStatus {
  /** "active", "suspended" or "banned"; "unavailable" for a lock that the phone found itself. */
  status: string;
  suspension_reason: string | null;
  ban_reason: string | null;
  suspended_at: string | null;
  banned_at: string | null;
  suspension_count: number;
  has_pending_appeal: boolean;
  appeal_history: AccountAppeal[];
  support_email: string;
  reason_category?: string | null;
  expected_review_window?: string | null;
  next_action?: string | null;
  email_verified?: boolean;
  phone_verified?: boolean;
  account_verified?: boolean;
  requires_email_verification?: boolean;
  username_recovery_setup_completed?: boolean;
  /** Made by the phone for a lock that it met; never sent by the service. */
  local_lock?: boolean;
}

export interface AccountAppeal {
  id: number | string;
  status: string;
  reason: string;
  admin_response?: string | null;
}
