import { type ReactNode, useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { chooseDatingPrefs } from '../answers/datingPrefs';
import { getProfileOptions, withLegacyOption, withLegacyOptions } from '../answers/profileOptions';
import type { ProfileOptions } from '../answers/profileOptionsDefaults';
import { useProfileOptions } from '../answers/useProfileOptions';
import { type AgeRange, getEffectiveDiscoveryAgeRange } from '../discovery/discoveryAgeRange';
import type { AdvancedFilters } from '../services/api/feedApi';
import { getProfileStatusBundle, isProfileStatusBundleStale } from '../services/api/statusBundle';
import { Card } from '../ui/Card';
import { CardHead } from '../ui/CardHead';
import { ChipChoice, ChipSelect } from '../ui/ChipSelect';
import { PageScroll } from '../ui/PageScroll';
import { Section } from '../ui/Section';
import { Segmented } from '../ui/Segmented';
import { Slider } from '../ui/Slider';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { AGES, chosenEthnicities, distanceText, FURTHEST_KM, QUICK_DISTANCES, withFilter } from './preferenceChoices';

export interface DiscoveryPreferencesScreenProps {
  maxDistance: number;
  onDistanceChange: (maxDistance: number) => void;
  heightDisplayUnit: 'm' | 'ft';
  onHeightDisplayUnitChange: (heightDisplayUnit: 'm' | 'ft') => void;
  ageRange: AgeRange | null;
  onAgeRangeChange: (ageRange: AgeRange) => void;
  advancedFilters: AdvancedFilters;
  onAdvancedFiltersChange: (advancedFilters: AdvancedFilters) => void;
  datingPrefs: readonly string[];
  datingPrefsSaving: boolean;
  onDatingPrefsChange: (datingPrefs: readonly string[]) => void;
  userAge: number | null;
}

/** The service may have reset the preferences, which the shell reads from the status. */
function refresh(): void {
  void getProfileOptions();
  if (isProfileStatusBundleStale()) getProfileStatusBundle().catch(() => {});
}

/** Asks whom the member would like to see. Each change counts at once. */
export function DiscoveryPreferencesScreen(props: DiscoveryPreferencesScreenProps) {
  useFocusedForegroundRefresh(refresh);
  const catalogue = useProfileOptions();
  // First what lies in sight, so that the screen is there at once.
  const isWhole = useDeferredValue(true, false);
  return (
    <PageScroll gap={space.xxl}>
      <Distance value={props.maxDistance} onChange={props.onDistanceChange} />
      <Ages value={getEffectiveDiscoveryAgeRange(props.ageRange, props.userAge)} onChange={props.onAgeRangeChange} />
      <Wanted
        options={catalogue.datingPrefs}
        value={props.datingPrefs}
        isSaving={props.datingPrefsSaving}
        onChange={props.onDatingPrefsChange}
      />
      {isWhole && (
        <>
          <Filters catalogue={catalogue} value={props.advancedFilters} onChange={props.onAdvancedFiltersChange} />
          <Section title="Height Display">
            <Card>
              <Hint text="How heights appear on discovery cards" />
              <Segmented
                options={[
                  { value: 'm', label: 'Metres' },
                  { value: 'ft', label: 'Feet' },
                ]}
                value={props.heightDisplayUnit}
                onChange={props.onHeightDisplayUnitChange}
              />
            </Card>
          </Section>
        </>
      )}
    </PageScroll>
  );
}

interface PartProps<Value> {
  value: Value;
  onChange: (value: Value) => void;
}

/** What the finger passes is only shown: each value given on has the feed asked for afresh. */
function Distance({ value, onChange }: PartProps<number>) {
  const [passed, setPassed] = useState<number | null>(null);
  const shown = passed ?? value;
  return (
    <Section title="Max Distance">
      <Card>
        <Hint text="Only affects For You" />
        <Figure text={distanceText(shown)} />
        <Slider
          label="Max Distance"
          value={shown}
          valueText={distanceText(shown)}
          minimum={0}
          maximum={FURTHEST_KM}
          step={5}
          onMove={setPassed}
          onChange={(km) => {
            setPassed(null);
            onChange(km);
          }}
        />
        <Ends from={distanceText(0)} to={distanceText(FURTHEST_KM)} />
        <ChipChoice label="Quick choices" options={QUICK_DISTANCES} value={value} onChange={onChange} />
      </Card>
    </Section>
  );
}

function Ages({ value, onChange }: PartProps<AgeRange>) {
  const { colors } = useAppTheme();
  const [passed, setPassed] = useState<AgeRange | null>(null);
  const { min, max } = passed ?? value;
  const settle = (range: AgeRange) => {
    setPassed(null);
    onChange(range);
  };
  // Neither end pushes the other one away.
  const from = (age: number) => ({ min: Math.min(age, max), max });
  const to = (age: number) => ({ min, max: Math.max(age, min) });
  const ends = { minimum: AGES.min, maximum: AGES.max, step: 1 };
  return (
    <Section title="Age Range">
      <Card>
        <Hint text="Controls who appears in Daily and For You" />
        <Figure text={`${min} – ${max}`} />
        <View>
          <Text style={[type.label, { color: colors.textSoft }]}>Minimum age</Text>
          <Slider
            label="Minimum age"
            value={min}
            {...ends}
            onMove={(age) => setPassed(from(age))}
            onChange={(age) => settle(from(age))}
          />
        </View>
        <View>
          <Text style={[type.label, { color: colors.textSoft }]}>Maximum age</Text>
          <Slider
            label="Maximum age"
            value={max}
            {...ends}
            onMove={(age) => setPassed(to(age))}
            onChange={(age) => settle(to(age))}
          />
        </View>
        <Ends from={String(AGES.min)} to={String(AGES.max)} />
      </Card>
    </Section>
  );
}

interface WantedProps extends PartProps<readonly string[]> {
  options: readonly string[];
  isSaving: boolean;
}

function Wanted({ options, value, isSaving, onChange }: WantedProps) {
  /** Shown while the service is told; then the profile says what holds. */
  const [wanted, setWanted] = useState(value);
  return (
    <Section title="Who You Want To Date">
      <Card>
        <Hint
          text={isSaving ? 'Saving your match preferences...' : 'This controls who can appear in Daily and For You.'}
        />
        <ChipSelect
          options={withLegacyOptions(options, value)}
          value={isSaving ? wanted : value}
          disabled={isSaving}
          onChange={(list) => {
            const next = chooseDatingPrefs(value, list);
            // The last one stays.
            if (next.length === 0) return;
            setWanted(next);
            onChange(next);
          }}
        />
      </Card>
    </Section>
  );
}

const GROUPS = [
  { name: 'religion', title: 'Religion' },
  { name: 'intent', title: 'Dating Intention' },
  { name: 'relationshipType', title: 'Relationship Type' },
  { name: 'drinking', title: 'Drinking' },
] as const;

interface FiltersProps extends PartProps<AdvancedFilters> {
  catalogue: ProfileOptions;
}

function Filters({ catalogue, value, onChange }: FiltersProps) {
  const ethnicities = chosenEthnicities(value);
  return (
    <Section title="Advanced Filters">
      <Card style={styles.filters}>
        <CardHead
          icon="filter"
          title="Refine your feed"
          text="Choose the details that matter most and let discovery feel more intentional."
        />
        {GROUPS.map(({ name, title }) => (
          <Group key={name} title={title}>
            <ChipChoice
              label={title}
              options={[
                { value: '', label: 'Any' },
                ...withLegacyOption(catalogue[name], value[name]).map((label) => ({ value: label, label })),
              ]}
              value={value[name] ?? ''}
              onChange={(choice) => onChange(withFilter(value, name, choice))}
            />
          </Group>
        ))}
        <Group title="Ethnicity">
          <Hint text="Select one or more, or leave empty for any" />
          <ChipSelect
            options={withLegacyOptions(catalogue.ethnicity, ethnicities)}
            value={ethnicities}
            onChange={(list) => onChange(withFilter(value, 'ethnicity', list.join(',')))}
          />
        </Group>
      </Card>
    </Section>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.group}>
      <Text role="heading" style={[type.bodyStrong, { color: colors.text }]}>
        {title}
      </Text>
      {children}
    </View>
  );
}

function Hint({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return <Text style={[type.label, { color: colors.textMuted }]}>{text}</Text>;
}

function Figure({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return <Text style={[type.title, { color: colors.text }]}>{text}</Text>;
}

function Ends({ from, to }: { from: string; to: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.ends}>
      {[from, to].map((end) => (
        <Text key={end} style={[type.caption, { color: colors.textMuted }]}>
          {end}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  filters: { gap: space.xl },
  group: { gap: space.sm },
  ends: { flexDirection: 'row', justifyContent: 'space-between', marginTop: -space.sm },
});
