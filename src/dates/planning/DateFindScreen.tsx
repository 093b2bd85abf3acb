/*
 * Loads the cities and times that a member can choose from, leads through a step for the city and
 * one for the time, and saves the time that is pressed. The city and time in the route are only a
 * wish: a known city skips the first step, and the time is merely marked. The inner component
 * holds the picked city, the search text and the weekly switch, because each step is mounted anew
 * when it comes into sight. A saved time closes the screen, while a failed one is told and the
 * dates are loaded again.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import type { DateSlotsState, DateTimeOption } from '../../services/api/dateRecords';
import { fetchDateSlots, pickDateTime } from '../../services/api/datesApi';
import { textOrEmpty } from '../../services/requests/replyShapes';
import { settle } from '../../services/session/sameMember';
import { FormScreen } from '../../ui/FormScreen';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { haptic } from '../../ui/haptic';
import { Row } from '../../ui/Row';
import { SwitchRow } from '../../ui/SwitchRow';
import { TextField } from '../../ui/TextField';
import { useCloseScreen } from '../../ui/useCloseScreen';
import { useOneAtATime } from '../../ui/useOneAtATime';
import { useHardwareBack } from '../../ui/wayBack';
import { DateQuestion } from '../DateTexts';
import { useDateProblem } from '../useDateProblem';
import { NotYetThere, useNeeded } from '../useNeeded';
import { citiesNamed, cityToBegin, isSameInstant } from './dateFindRules';
import { TimePills } from './TimePills';

interface DateFindScreenProps {
  accountKey: string;
}

interface Wish {
  city: string;
  slotAt: string;
}

/**
 * The values are unknown, so each has to pass through textOrEmpty before it counts as text.
 */
type FindParams = Partial<Record<keyof Wish, unknown>> | undefined;

/** Lets a member say when they are free, so that the service finds somebody for them. */
export function DateFindScreen({ accountKey }: DateFindScreenProps) {
  const { params } = useRoute<RouteProp<{ DateFind: FindParams }>>();
  const wish = { city: textOrEmpty(params?.city), slotAt: textOrEmpty(params?.slotAt) };
  // Another free time may be opened in the place of this one.
  return <Finder key={`${accountKey}:${wish.city}:${wish.slotAt}`} accountKey={accountKey} wish={wish} />;
}

function Finder({ accountKey, wish }: DateFindScreenProps & { wish: Wish }) {
  const close = useCloseScreen('Meets');
  const { value: dates, ...needed } = useNeeded(() => fetchDateSlots(accountKey));
  // Null as long as nothing was pressed here; until then the wish or the only city decides.
  const [pickedCity, setPickedCity] = useState<string | null>(null);
  const [isChangingCity, setIsChangingCity] = useState(false);
  const [search, setSearch] = useState('');
  const [isWeekly, setIsWeekly] = useState(false);
  // With Harare and Bulawayo on offer, a wish for "bulawayo" gives "Bulawayo" and the times come
  // first. A wish for "Gweru" gives null, and the member is asked for a city.
  const city = pickedCity ?? (dates && cityToBegin(dates.cities, wish.city));
  const isAtTimes = city !== null && !isChangingCity;

  const goBack = () => {
    // A single city leaves nothing to change, so going back closes the screen, as it does from the
    // list of cities and before the dates are there.
    if (isAtTimes && dates && dates.cities.length > 1) setIsChangingCity(true);
    else close();
  };
  // Stands before the early return below, since hooks must run in the same order on each render.
  useHardwareBack(goBack);

  const header = { title: 'Find a date', onBack: goBack };
  if (!dates) {
    return (
      <HeadedScreen {...header}>
        <NotYetThere {...needed} />
      </HeadedScreen>
    );
  }
  const pickCity = (picked: string) => {
    haptic.select();
    setPickedCity(picked);
    // Pressing the same city again leaves pickedCity as it was, so it is this flag that leads back
    // to the times.
    setIsChangingCity(false);
  };
  return (
    // Each step begins at its top.
    <FormScreen key={String(isAtTimes)} {...header}>
      {isAtTimes ? (
        <TimeStep
          accountKey={accountKey}
          slots={dates.slots}
          city={city}
          slotAt={wish.slotAt}
          isWeekly={isWeekly}
          onWeekly={setIsWeekly}
          onFailed={needed.load}
          onDone={close}
        />
      ) : (
        <CityStep
          cities={dates.cities}
          marked={city ?? dates.default_city}
          search={search}
          onSearch={setSearch}
          onPick={pickCity}
        />
      )}
    </FormScreen>
  );
}

/** The number of cities from which on a list is easier searched than read. */
const MANY_CITIES = 7;

interface CityStepProps {
  cities: readonly string[];
  /**
   * The city in use, or else the default one. The mark alone chooses nothing: it takes a press to
   * go on.
   */
  marked: string;
  search: string;
  onSearch: (search: string) => void;
  onPick: (city: string) => void;
}

/**
 * City names serve as keys and must differ. The search begins empty, which matches every name, so
 * a short list without the field is shown whole.
 */
function CityStep({ cities, marked, search, onSearch, onPick }: CityStepProps) {
  return (
    <>
      <DateQuestion title="Where?" note="Your date is somewhere public in this city." />
      {cities.length >= MANY_CITIES && (
        <TextField
          label="Search cities"
          placeholder="Search cities"
          value={search}
          onChangeText={onSearch}
          autoCorrect={false}
          autoCapitalize="words"
          returnKeyType="search"
        />
      )}
      {citiesNamed(cities, search).map((city) => (
        <Row
          key={city}
          icon="location-outline"
          title={city}
          isSelected={city === marked}
          onPress={() => onPick(city)}
        />
      ))}
    </>
  );
}

interface TimeStepProps extends DateFindScreenProps {
  slots: DateSlotsState['slots'];
  city: string;
  /** The time that the service suggested. */
  slotAt: string;
  /**
   * Kept by the parent, so that it outlasts a detour to the cities.
   */
  isWeekly: boolean;
  onWeekly: (isWeekly: boolean) => void;
  onFailed: () => void;
  onDone: () => void;
}

function TimeStep({ accountKey, slots, city, slotAt, isWeekly, onWeekly, onFailed, onDone }: TimeStepProps) {
  const tellProblem = useDateProblem("That time didn't save. Try again.");
  // The key of the running save is the time's own text, which TimePills takes as savingAt to mark
  // one pill as busy and disable them all.
  const { running, run } = useOneAtATime<string>();
  const isPicked = ({ entry_id }: DateTimeOption) => entry_id !== null;
  const pick = (time: DateTimeOption) => {
    // A time that has an entry is not sent again; pressing it just closes the screen.
    if (isPicked(time)) return onDone();
    run(time.at, () =>
      settle(pickDateTime(city, time, accountKey, isWeekly), {
        done: onDone,
        failed(error) {
          tellProblem(error);
          // The time may be gone, or be picked although the answer was lost.
          onFailed();
        },
      }),
    );
  };
  return (
    <>
      <DateQuestion title="When are you free?" note={`${city}. Pick a time and we'll find you one person.`} />
      <SwitchRow label="Every week" isOn={isWeekly} onChange={onWeekly} />
      <TimePills
        times={slots}
        isChosen={isPicked}
        isSuggested={({ at }) => isSameInstant(at, slotAt)}
        savingAt={running}
        onPick={pick}
      />
    </>
  );
}
