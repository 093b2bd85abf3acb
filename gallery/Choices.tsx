import { useState } from 'react';
import { ChipSelect } from '../src/ui/ChipSelect';
import { ListSelect } from '../src/ui/ListSelect';
import { Segmented } from '../src/ui/Segmented';
import { Section, Shelf } from './Section';

const INTENTS = [
  { label: 'Long-term relationship', subtitle: 'Someone to build a life with' },
  { label: 'Something casual' },
  { label: 'New friends', subtitle: 'People to go out with, to study with, or to call when the lights go out' },
];
const INTERESTS = ['Music', 'Cooking', 'Hiking', 'Long walks after the first rain', 'Chess', 'Poetry', 'Football'];
const FAITHS = ['Christian', 'Muslim', 'Traditional', 'Spiritual, but not part of any church or congregation'];

export function Choices() {
  const [intent, setIntent] = useState('Something casual');
  const [faiths, setFaiths] = useState(['Christian', 'Muslim']);
  const [interests, setInterests] = useState<string[]>([]);
  const [units, setUnits] = useState<'cm' | 'ft'>('cm');
  const [theme, setTheme] = useState<'light' | 'dark' | 'system'>('system');
  return (
    <Shelf>
      <Section title="Two segments">
        <Segmented
          options={[
            { value: 'cm', label: 'Centimetres' },
            { value: 'ft', label: 'Feet and inches' },
          ]}
          value={units}
          onChange={setUnits}
        />
      </Section>
      <Section title="Three, with icons">
        <Segmented
          options={[
            { value: 'light', label: 'Light', icon: 'sunny' },
            { value: 'dark', label: 'Dark', icon: 'moon' },
            { value: 'system', label: 'System', icon: 'phone-portrait' },
          ]}
          value={theme}
          onChange={setTheme}
        />
      </Section>
      <Section title="Labels that are too long">
        <Segmented
          options={[
            { value: 'cm', label: 'Centimetres and metres' },
            { value: 'ft', label: 'Inches, as in the old days' },
          ]}
          value={units}
          onChange={setUnits}
        />
      </Section>
      <Section title="One of a list">
        <ListSelect options={INTENTS} value={intent} onChange={setIntent} />
      </Section>
      <Section title="At most three of a list">
        <ListSelect
          multi
          maximum={3}
          options={FAITHS.map((label) => ({ label }))}
          value={faiths}
          onChange={setFaiths}
        />
      </Section>
      <Section title="Up to three short words">
        <ChipSelect options={INTERESTS} value={interests} maximum={3} onChange={setInterests} />
      </Section>
    </Shelf>
  );
}
