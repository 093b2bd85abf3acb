/*
 * Holds the profile editor together: it opens one profile editor and one photo editor when it
 * mounts, and shows either the menu, one section's page or the cropping round. The sections are
 * local state, not navigation screens, so stepping back from them is handled here for both the
 * header and the phone's back button. Changes go into the editors from the pages. This screen has
 * them saved when the app is left and closes the profile editor before the screen is removed.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { PhotoCropRound } from '../../cropping/PhotoCropRound';
import { onLeavingApp } from '../../device/leavingApp';
import type { UserProfile } from '../../services/profileRecords';
import type { MySongState } from '../../song/mySong';
import { ProfileSongPanel } from '../../song/ProfileSongPanel';
import { useMySong } from '../../song/useMySong';
import { useAppTheme } from '../../ui/ThemeProvider';
import { useHardwareBack } from '../../ui/wayBack';
import type { OwnPhotoList } from '../ownPhotoList';
import { EditAnswer, EditEthnicity } from './EditAnswer';
import { EditBirthday } from './EditBirthday';
import { EditGender } from './EditGender';
import { EditHeight } from './EditHeight';
import { EditInterests } from './EditInterests';
import { EditNameAndBio } from './EditNameAndBio';
import { EditPhotos } from './EditPhotos';
import { EditProfileMenu } from './EditProfileMenu';
import { EditPrompts } from './EditPrompts';
import { EditSchool } from './EditSchool';
import { EditSection } from './EditSection';
import type { EditProfileSection } from './editMenuRows';
import { followPhotos } from './followPhotos';
import { endCropping, takeCroppedPhoto } from './newPhotos';
import { openPhotoEditor, type PhotoEditor } from './photoEditor';
import {
  closeProfileEditor,
  followProfile,
  openProfileEditor,
  type ProfileEditor,
  type ProfileSaves,
  saveChanges,
  takeBackEmptiedBio,
} from './profileEditor';
import { usePromptWriting } from './promptDraft';

/**
 * Whatever ProfileSaves asks for arrives as further props, gathered into saves and handed to
 * openProfileEditor.
 */
export interface EditProfileScreenProps extends ProfileSaves {
  userProfile: UserProfile | null;
  ownPhotos: OwnPhotoList;
}

/** The editor of the own profile: a menu, and a page for each thing. What is changed saves itself. */
export function EditProfileScreen({ userProfile, ownPhotos, ...saves }: EditProfileScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<{ EditProfile: { section?: EditProfileSection } | undefined }>>();
  // The route's section only sets the starting page. A later change of the params does not move an
  // editor that is already open.
  const [section, setSection] = useState<EditProfileSection | null>(params?.section ?? null);
  // The open prompt is kept here rather than in EditPrompts, because stepBack has to know whether
  // one is being written.
  const [writing, setWriting] = usePromptWriting();
  // The initializer runs once per mount, so the editor and its unsaved changes outlive re-renders.
  // It keeps the saves of the first render, while newer profiles reach it through followProfile.
  const [editor] = useState(() => openProfileEditor(userProfile, saves));
  const [photos] = useState(() => openPhotoEditor(ownPhotos, () => navigation.navigate('PrivacySafety')));
  const crops = useStore(photos.state, (state) => state.crops);
  const mySong = useMySong();

  // A layout effect runs before the frame is painted, so the editor hears of a new profile ahead
  // of an ordinary effect.
  useLayoutEffect(() => followProfile(editor, userProfile), [editor, userProfile]);
  useEffect(() => followPhotos(photos), [photos]);
  useEffect(() => {
    const stopSaving = onLeavingApp(() => saveChanges(editor));
    // Before the screen has slid away, so that the one below shows what has changed.
    const stopLeaving = navigation.addListener('beforeRemove', () => closeProfileEditor(editor));
    // Both listeners belong to this editor. Left in place, they would go on saving or closing it
    // after the screen is gone.
    return () => {
      stopSaving();
      stopLeaving();
    };
  }, [editor, navigation]);

  // Goes back one level at a time. With a prompt open, the first step closes only the prompt and
  // the second returns to the menu. Each return to the menu also runs takeBackEmptiedBio,
  // whichever section was open.
  const stepBack = () => {
    if (section === 'prompts' && writing) setWriting(null);
    else {
      takeBackEmptiedBio(editor);
      setSection(null);
    }
  };
  // On the menu no handler is given, since there is no inner page left to step out of.
  useHardwareBack(section ? stepBack : undefined);
  // The swipe back is on for the menu alone. Sections are not screens of their own, so on one of
  // them the gesture would leave the whole editor instead of returning to the menu.
  const isMenu = section === null && crops === null;
  useEffect(() => navigation.setOptions({ gestureEnabled: isMenu }), [navigation, isMenu]);

  // Cropping takes the place of the whole screen while crops is set. This return must stay below
  // the hooks above, which React needs in the same order on each render. The section stays in
  // state, so its page is back once crops is null again.
  if (crops) {
    return (
      <PhotoCropRound
        assets={crops.assets}
        onPhoto={(photo) => takeCroppedPhoto(photos, photo)}
        onEnd={() => endCropping(photos)}
      />
    );
  }
  // Going back removes the screen, which fires beforeRemove and so closes the profile editor. No
  // separate call is needed here.
  const leave = () => navigation.goBack();
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      {section === null && (
        <EditProfileMenu editor={editor} photos={photos} mySong={mySong} onOpen={setSection} onBack={leave} />
      )}
      {section === 'prompts' && (
        <EditPrompts editor={editor} writing={writing} onWrite={setWriting} onBack={stepBack} />
      )}
      {section !== null && section !== 'prompts' && (
        <Section
          section={section}
          editor={editor}
          photos={photos}
          photoList={userProfile?.photos ?? []}
          mySong={mySong}
          onBack={stepBack}
        />
      )}
    </View>
  );
}

interface SectionViewProps {
  /**
   * Prompts are left out because the screen draws EditPrompts itself, with the extra writing state
   * that page needs.
   */
  section: Exclude<EditProfileSection, 'prompts'>;
  editor: ProfileEditor;
  photos: PhotoEditor;
  photoList: readonly string[];
  mySong: MySongState;
  onBack: () => void;
}

function Section({ section, editor, photos, photoList, mySong, onBack }: SectionViewProps) {
  const own = { editor, onBack };
  // There is a case for each section of the type and no default, so a section added to
  // EditProfileSection needs a case here or it gets no page.
  switch (section) {
    case 'photos':
      // Photos work on the photo editor and the profile's own photo list, so this page does not
      // take the shared props in own.
      return <EditPhotos photos={photoList} editor={photos} onBack={onBack} />;
    case 'song':
      return (
        <EditSection title="Song" onBack={onBack}>
          <ProfileSongPanel mySong={mySong} />
        </EditSection>
      );
    case 'name_bio':
      return <EditNameAndBio {...own} />;
    case 'gender':
      return <EditGender {...own} />;
    case 'eligibility':
      return <EditBirthday {...own} />;
    case 'height':
      return <EditHeight {...own} />;
    case 'university':
      return <EditSchool {...own} />;
    case 'interests':
      return <EditInterests {...own} />;
    case 'ethnicity':
      return <EditEthnicity {...own} />;
    case 'intent':
      return <EditAnswer {...own} title="Looking for" field="intent" />;
    case 'relationship_type':
      // The flag names the visibility setting that goes with the answer. "Looking for" passes
      // none.
      return <EditAnswer {...own} title="Relationship type" field="relationshipType" flag="showRelationshipType" />;
    case 'children':
      return <EditAnswer {...own} title="Children" field="children" flag="showChildren" />;
    case 'family_plans':
      return <EditAnswer {...own} title="Family plans" field="familyPlans" flag="showFamilyPlans" />;
    case 'religion':
      return <EditAnswer {...own} title="Religion" field="religion" flag="showReligion" />;
    case 'drinking':
      return <EditAnswer {...own} title="Drinking" field="drinking" flag="showDrinking" />;
  }
}

const styles = StyleSheet.create({ screen: { flex: 1 } });
