import { timeAhead } from './dateTimes';
import type { PersonKey } from './harareMembers';
import type { Meet, Place } from './world';

const HOUR_MS = 3_600_000;

/** What differs from one event to the next. */
interface Plan {
  title: string;
  description: string;
  city?: string;
  area: string;
  venue: string;
  address?: string;
  /** Days from today, and the hour in Harare. */
  day: number;
  hour: number;
  hours: number;
  /** The scene of its picture. */
  cover?: string;
  price?: number;
  capacity: number;
  /** Who has a place, besides the host and Tendai. */
  guests: readonly PersonKey[];
  tendai?: Place['status'];
  host?: PersonKey;
  state?: Meet['state'];
  reason?: string;
}

const PLANS: readonly Plan[] = [
  {
    title: 'Jazz under the jacarandas',
    description:
      'A trio, blankets on the grass and a long table of street food. Everybody gets a seat card at the gate, so you will meet at least four people before the second song.',
    area: 'Harare Gardens',
    venue: 'The old bandstand',
    address: 'Harare Gardens, Leopold Takawira Street',
    day: 3,
    hour: 17,
    hours: 4,
    cover: 'jacaranda',
    price: 12,
    capacity: 40,
    guests: ['rudo', 'chipo', 'vimbai', 'munashe', 'tinashe', 'danai'],
  },
  {
    title: 'Morning hike to the painted cave',
    description:
      'An easy hour up the rock, breakfast at the top, and stories about the paintings from somebody who grew up below them. Bring water and a hat.',
    area: 'Domboshava',
    venue: 'Visitors’ gate',
    address: 'Domboshava Road, 30 km north of town',
    day: 5,
    hour: 7,
    hours: 4,
    cover: 'matobo',
    capacity: 16,
    guests: ['rudo', 'fadzai', 'simba', 'tariro', 'ngoni'],
    tendai: 'confirmed',
  },
  {
    title: 'Braai and terrible board games',
    description: 'My garden, my grill, your worst board game. I cook, you bring drinks and a sense of humour.',
    area: 'Avondale',
    venue: 'The house with the green gate',
    address: '14 Lanark Road, Avondale',
    day: 6,
    hour: 14,
    hours: 5,
    capacity: 8,
    guests: ['chipo', 'simba'],
    host: 'rudo',
  },
  {
    title: 'Five tables, five coffees',
    description: 'Ten minutes a table, one question on each cup, and a barista who knows when to ring the bell.',
    area: 'Newlands',
    venue: 'Blue Door Coffee',
    address: '2 Enterprise Road, Newlands',
    day: 8,
    hour: 18,
    hours: 2,
    cover: 'cafe',
    capacity: 6,
    guests: ['tariro', 'vimbai', 'munashe', 'tinashe', 'danai', 'makanaka'],
  },
  {
    title: 'Mbira for beginners',
    description: 'Three songs, six thumbs, no talent needed. I bring the instruments.',
    area: 'Belgravia',
    venue: 'The studio behind the gallery',
    address: '20 Julius Nyerere Way',
    day: 9,
    hour: 16,
    hours: 2,
    capacity: 8,
    guests: ['vimbai', 'shamiso'],
    host: 'tendai',
  },
  {
    title: 'Gallery night with the painters',
    description: 'The painters walk you through their own walls, then everybody paints one badly together.',
    city: 'Bulawayo',
    area: 'Bulawayo city centre',
    venue: 'Douslin House',
    address: 'Corner Main Street and Leopold Takawira Avenue',
    day: 12,
    hour: 18,
    hours: 3,
    cover: 'mural',
    price: 7.5,
    capacity: 30,
    guests: ['nokuthula', 'nkosana', 'thandeka'],
  },
  {
    title: 'Tea and mist in the Vumba',
    description: 'A slow morning on the tea estate with a walk through the forest. We keep the list even.',
    city: 'Mutare',
    area: 'Vumba Mountains',
    venue: 'Leopard Rock tea room',
    day: 16,
    hour: 9,
    hours: 5,
    cover: 'nyanga',
    capacity: 24,
    guests: ['rutendo', 'yemurai'],
    tendai: 'waitlisted',
  },
  {
    title: 'A weekend at the Falls',
    description: 'Two days, one bus, the gorge at sunrise and dinner on the river. Rooms are shared by two.',
    city: 'Victoria Falls',
    area: 'Victoria Falls',
    venue: 'Rainforest Lodge',
    address: 'Livingstone Way',
    day: 23,
    hour: 8,
    hours: 34,
    cover: 'falls',
    price: 85,
    capacity: 20,
    guests: ['lindiwe', 'kudzai', 'zanele'],
  },
  {
    title: 'Salsa at the market hall',
    description: 'A class for beginners, then a band that plays until the lights go on.',
    area: 'Mbare',
    venue: 'Market hall',
    day: -20,
    hour: 19,
    hours: 4,
    cover: 'market',
    price: 5,
    capacity: 60,
    guests: ['rudo', 'danai'],
    tendai: 'checked_in',
  },
  {
    title: 'Rooftop film night',
    description: 'A classic on a bedsheet, with the whole city behind it.',
    area: 'Harare city centre',
    venue: 'Joina roof terrace',
    day: 2,
    hour: 19,
    hours: 3,
    cover: 'balcony',
    price: 6,
    capacity: 50,
    guests: [],
    tendai: 'refunded',
    state: 'cancelled',
  },
  {
    title: 'Sketching walk over the Kopje',
    description: 'Two hours, one pencil each, and the best view of town.',
    area: 'Kopje',
    venue: 'Foot of the steps',
    day: 13,
    hour: 8,
    hours: 2,
    capacity: 10,
    guests: [],
    host: 'tendai',
    state: 'waiting',
  },
  {
    title: 'Late drinks at my place',
    description: 'Come by after ten.',
    area: 'Avondale',
    venue: 'My flat',
    day: 4,
    hour: 22,
    hours: 3,
    capacity: 5,
    guests: [],
    host: 'tendai',
    state: 'not_approved',
    reason: 'First meetups need a public place. Suggest it again with a café or a park.',
  },
  {
    title: 'Coffee walk through Avondale',
    description: 'Four cups in two hours. Sleep was optional.',
    area: 'Avondale',
    venue: 'Avondale shops',
    day: -34,
    hour: 9,
    hours: 2,
    capacity: 6,
    guests: ['chipo', 'nyasha', 'kudzai'],
    host: 'tendai',
  },
];

const FIRST_ID = 501;

/** Events around the country. Tendai has places at some, and hosts a few of his own. */
export function harareMeets(idOf: (key: PersonKey) => number): Meet[] {
  return PLANS.map((plan, index) => {
    const startsAt = timeAhead(plan.day, plan.hour);
    const seated = [...(plan.host ? [plan.host] : []), ...plan.guests];
    return {
      id: FIRST_ID + index,
      host: plan.host ? idOf(plan.host) : null,
      state: plan.state ?? 'live',
      reason: plan.reason ?? null,
      title: plan.title,
      description: plan.description,
      city: plan.city ?? 'Harare',
      area: plan.area,
      venue: plan.venue,
      address: plan.address ?? null,
      startsAt,
      endsAt: new Date(Date.parse(startsAt) + plan.hours * HOUR_MS).toISOString(),
      cover: plan.cover ? `meet-${plan.cover}` : null,
      priceCents: (plan.price ?? 0) * 100,
      capacity: plan.capacity,
      places: [
        ...seated.map((key): Place => ({ member: idOf(key), status: 'confirmed' })),
        ...(plan.tendai ? [{ member: idOf('tendai'), status: plan.tendai }] : []),
      ],
      messages: [],
    };
  });
}
