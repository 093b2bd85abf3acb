import type { IncomingDailyRequest } from '../services/api/dailyApi';
import { decodeHtmlEntities } from '../services/htmlEntities';

export const requestName = ({ profile }: IncomingDailyRequest): string =>
  decodeHtmlEntities(profile.name).trim() || 'Someone';

export const requestMessage = ({ message }: IncomingDailyRequest): string =>
  decodeHtmlEntities(message).trim() || 'Hey';

export const requestPhoto = ({ profile }: IncomingDailyRequest): string | null =>
  profile.photo_urls.find((url) => /^https?:/i.test(url)) ?? null;

/** 29 · Long-term relationship */
export const requestFacts = ({ profile: { age, intent } }: IncomingDailyRequest): string =>
  joined([age, decodeHtmlEntities(intent)]);

/** 29 · Long-term relationship · Harare */
export const requestFactsWithCity = (request: IncomingDailyRequest): string =>
  joined([requestFacts(request), decodeHtmlEntities(request.profile.location?.city)]);

const joined = (facts: readonly (string | number | null)[]): string => facts.filter(Boolean).join(' · ');
