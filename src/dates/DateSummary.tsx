/*
 * Gathers who, when and where in one card, all in the "summary" tone, so that they stand out from
 * plain facts.
 */
import { Card } from '../ui/Card';
import { DateFact } from './DateFact';

interface DateSummaryProps {
  who: string;
  when: string;
  where: string;
}

/** What the member is about to agree to. */
export const DateSummary = ({ who, when, where }: DateSummaryProps) => (
  <Card>
    <DateFact icon="person" text={who} tone="summary" />
    <DateFact icon="calendar" text={when} tone="summary" />
    <DateFact icon="location" text={where} tone="summary" />
  </Card>
);
