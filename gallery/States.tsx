import { useState } from 'react';
import { SongPartPicker } from '../src/song/SongPartPicker';
import { EmptyState } from '../src/ui/EmptyState';
import { Notice } from '../src/ui/Notice';
import { NoticeCard } from '../src/ui/NoticeCard';
import { SavedNotice } from '../src/ui/SavedNotice';
import { Section, Shelf } from './Section';

const none = () => {};

const WAVE = Array.from({ length: 240 }, (_, bar) => 45 + 40 * Math.sin(bar / 9) * Math.cos(bar / 31));

export function States() {
  const [startMs, setStartMs] = useState(62_000);
  return (
    <Shelf>
      <Section title="Notice">
        <NoticeCard
          title="Share location for better matches"
          text="Allow approximate location so Livoza can refresh nearby recommendations."
          action={{ label: 'Allow location', onPress: none }}
          dismiss={{ label: 'Not now', onPress: none }}
        />
      </Section>
      <Section title="Something to know">
        <Notice icon="shield-checkmark-outline" text="Meet somewhere public, and tell a friend where you will be." />
      </Section>
      <Section title="Saved data after a failed refresh">
        <SavedNotice
          text="Showing saved matches. We’ll refresh automatically."
          retryLabel="Retry matches refresh"
          isRefreshing={false}
          onRetry={none}
        />
      </Section>
      <Section title="Nothing here">
        <EmptyState
          icon="heart-outline"
          title="Finding people for you"
          text="We're pulling in people nearby. Pull down to refresh if you want a fresh pass."
          action={{ label: 'Adjust For You filters', icon: 'funnel-outline', onPress: none }}
        />
      </Section>
      <Section title="Part of a song">
        <SongPartPicker
          waveform={WAVE}
          durationMs={214_000}
          clipMs={60_000}
          startMs={startMs}
          onChange={setStartMs}
          playheadMs={startMs + 21_000}
        />
      </Section>
    </Shelf>
  );
}
