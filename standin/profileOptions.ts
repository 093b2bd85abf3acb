import { PROFILE_OPTIONS_DEFAULTS } from '../src/answers/profileOptionsDefaults';

const { datingPrefs, locationAreas, relationshipType, familyPlans, classYears, ...sameName } = PROFILE_OPTIONS_DEFAULTS;

/** The choices that profile answers are picked from; the app starts with the same ones. */
export const PROFILE_OPTIONS = {
  ...sameName,
  dating_preferences: datingPrefs,
  location_areas: locationAreas,
  relationship_type: relationshipType,
  family_plans: familyPlans,
  class_year: classYears,
};
