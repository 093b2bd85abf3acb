import type { ComponentType } from 'react';
import type { WizardStep } from '../wizardSteps';
import { BioStep } from './BioStep';
import {
  ChildrenStep,
  DrinkingStep,
  EthnicityStep,
  FamilyPlansStep,
  IntentStep,
  RelationshipTypeStep,
  ReligionStep,
} from './choiceSteps';
import { DatingPrefsStep } from './DatingPrefsStep';
import { DobStep } from './DobStep';
import { FreeTimesStep } from './FreeTimesStep';
import { GenderStep } from './GenderStep';
import { HeightStep } from './HeightStep';
import { InterestsStep } from './InterestsStep';
import { LocationStep } from './LocationStep';
import { MatchmakerStep } from './MatchmakerStep';
import { NameStep } from './NameStep';
import { NotificationsStep } from './NotificationsStep';
import { PhotosStep } from './PhotosStep';
import { PromptsStep } from './PromptsStep';
import { ReviewStep } from './ReviewStep';
import { SchoolStep } from './SchoolStep';
import { SongStep } from './SongStep';
import type { StepProps } from './stepProps';

/** What each step shows. */
export const STEP_VIEWS: Record<WizardStep, ComponentType<StepProps>> = {
  name: NameStep,
  dob: DobStep,
  gender: GenderStep,
  datingPrefs: DatingPrefsStep,
  location: LocationStep,
  relationshipType: RelationshipTypeStep,
  ethnicity: EthnicityStep,
  children: ChildrenStep,
  familyPlans: FamilyPlansStep,
  religion: ReligionStep,
  drinking: DrinkingStep,
  intent: IntentStep,
  bio: BioStep,
  interests: InterestsStep,
  photos: PhotosStep,
  height: HeightStep,
  school: SchoolStep,
  prompts: PromptsStep,
  notifications: NotificationsStep,
  song: SongStep,
  matchmaker: MatchmakerStep,
  freeTimes: FreeTimesStep,
  review: ReviewStep,
};
