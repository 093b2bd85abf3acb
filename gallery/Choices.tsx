/*
 * Shows the controls for choosing one, several or a number, with values that live only in this
 * component. Each control reports a choice, the state takes it, and the next render hands it back
 * as `value`. Two states have more than one control: `units` drives two segmented controls, and
 * `distance` drives the chips and the slider, so a change in one shows in the other.
 */
import { useState } from 'react';
import { ChipChoice, ChipSelect } from '../src/ui/ChipSelect';
import { ListSelect } from '../src/ui/ListSelect';
import { Row } from '../src/ui/Row';
import { Segmented } from '../src/ui/Segmented';
import { Slider } from '../src/ui/Slider';
import { Section, Shelf } from './Section';

/**
 * The label is also the value that the state holds, so the starting intent must be spelled exactly
 * like one of these. One option has no subtitle, to show both kinds of row together.
 */
const INTENTS = [
  { label: 'Long-term relationship', subtitle: 'Someone to build a life with' },
  { label: 'Something casual' },
  { label: 'New friends', subtitle: 'People to go out with, to study with, or to call when the lights go out' },
];
const INTERESTS = ['Music', 'Cooking', 'Hiking', 'Long walks after the first rain', 'Chess', 'Poetry', 'Football'];
/**
 * Four faiths against a maximum of three, with two chosen at the start: one more press reaches the
 * limit, and one option is left to try beyond it.
 */
const FAITHS = ['Christian', 'Muslim', 'Traditional', 'Spiritual, but not part of any church or congregation'];

export function Choices() {
  const [intent, setIntent] = useState('Something casual');
  const [faiths, setFaiths] = useState(['Christian', 'Muslim']);
  // An empty array tells TypeScript nothing about its items, so the type is written out; otherwise
  // no string could be put in.
  const [interests, setInterests] = useState<string[]>([]);
  const [units, setUnits] = useState<'cm' | 'ft'>('cm');
  const [theme, setTheme] = useState<'light' | 'dark' | 'system'>('system');
  // Starts where both controls can show it: 25 is one of the chips and the fifth step of 5 on the
  // slider. A slider value such as 35 matches none of the chips 10, 25 and 50, which shows how
  // they look with a value between them.
  const [distance, setDistance] = useState(25);
  const [isOn, setOn] = useState(true);
  // The slider gives `onMove` and `onChange` the same setter, so the chips follow either report.
  // FAITHS are plain strings and get wrapped as `{ label }` for ListSelect, while ChipSelect takes
  // its strings as they are.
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
      <Section title="One of a few short words, or any between them">
        <ChipChoice
          label="Distance"
          options={[10, 25, 50].map((value) => ({ value, label: `${value} km` }))}
          value={distance}
          onChange={setDistance}
        />
        <Slider
          label="Distance"
          value={distance}
          minimum={0}
          maximum={100}
          step={5}
          onMove={setDistance}
          onChange={setDistance}
        />
      </Section>
      <Section title="On or off">
        <Row
          icon="volume-medium-outline"
          title="Play profile songs"
          subtitle="A profile's song starts by itself when you open it"
          isOn={isOn}
          onPress={() => setOn(!isOn)}
        />
      </Section>
    </Shelf>
  );
}
