import type { AgeRange } from '../discovery/discoveryAgeRange';
import type { AdvancedFilters } from '../services/api/feedApi';

export const FURTHEST_KM = 500;
export const AGES: AgeRange = { min: 18, max: 100 };

/** 0 sets no limit. */
export const distanceText = (km: number): string => (km === 0 ? 'No limit' : `${km} km`);

export const QUICK_DISTANCES = [0, 10, 25, 50, 100, 200].map((value) => ({ value, label: distanceText(value) }));

/** An empty value takes the filter away. */
export function withFilter(filters: AdvancedFilters, name: keyof AdvancedFilters, value: string): AdvancedFilters {
  const { [name]: _, ...others } = filters;
  return value ? { ...others, [name]: value } : others;
}

export const chosenEthnicities = ({ ethnicity = '' }: AdvancedFilters): string[] =>
  ethnicity
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean);
