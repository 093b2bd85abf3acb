import { StyleSheet, View } from 'react-native';
import type { PhotoAsset } from '../services/profileRecords';
import { useLastActiveLabel } from '../ui/lastActiveLabel';
import { ProfileInterests } from '../ui/ProfileInterests';
import { PROFILE_SIDE_GUTTER } from '../ui/profilePhotoFrame';
import { TesseraBioCard } from '../ui/TesseraBioCard';
import { type ProfileDetailItem, TesseraDetailsCard } from '../ui/TesseraDetailsCard';
import { TesseraPhotoBlock } from '../ui/TesseraPhotoBlock';
import { TesseraPromptCard } from '../ui/TesseraPromptCard';
import { space } from '../ui/tokens';
import { photoGradientOf } from './photoGradients';
import type { ProfileCard } from './profileCard';

interface ProfileColumnProps {
  card: ProfileCard;
  topPills: readonly ProfileDetailItem[];
  rows: readonly ProfileDetailItem[];
  showDistance?: boolean;
  /** False for the first photo and the words about it alone. */
  showsAll?: boolean;
  /** Room at the first photo's bottom for controls that float over it. */
  heroBottomClearance?: number;
  loadsHero?: boolean;
  /** The photos below the first wait until that one is there. */
  loadsLowerPhotos?: boolean;
  onHeroSettled?: () => void;
  onPhotoError?: (url: string) => void;
  /** What the member sees in their own profile where something is still to be said. */
  invitations?: { bioTitle: string; prompts: readonly string[] };
}

const photoFacts = (asset: PhotoAsset | undefined) => ({
  photoWidth: asset?.width,
  photoHeight: asset?.height,
  focusX: asset?.focusX,
  focusY: asset?.focusY,
});

/** Somebody's whole profile: photos and words take turns. */
export function ProfileColumn({
  card,
  topPills,
  rows,
  showDistance = false,
  showsAll = true,
  heroBottomClearance,
  loadsHero = true,
  loadsLowerPhotos = true,
  onHeroSettled,
  onPhotoError,
  invitations,
}: ProfileColumnProps) {
  const { photos, photoAssets, prompts } = card;
  const lastActive = useLastActiveLabel(card.lastActive);
  const photo = (index: number) => {
    const uri = photos[index];
    if (!uri) return null;
    return (
      <TesseraPhotoBlock
        key={uri}
        uri={uri}
        loadEnabled={loadsLowerPhotos}
        onImageError={onPhotoError}
        {...photoFacts(photoAssets[index])}
      />
    );
  };
  const prompt = (index: number) => {
    const invitation = invitations?.prompts[index];
    if (prompts[index]) return <TesseraPromptCard {...prompts[index]} />;
    return invitation && <TesseraPromptCard question={invitation} answer="" showPlaceholder />;
  };
  return (
    <View style={styles.column}>
      <TesseraPhotoBlock
        uri={photos[0]}
        gradientColors={photoGradientOf(card.id)}
        isHero
        loadEnabled={loadsHero}
        name={card.name}
        age={card.age}
        location={card.location}
        distanceKm={showDistance && card.distance >= 0 ? card.distance : null}
        verified={card.verified}
        lastActive={lastActive}
        heroBottomClearance={heroBottomClearance}
        suppressTerminalMissingUrl
        onImageLoadEnd={onHeroSettled}
        onImageError={onPhotoError}
        {...photoFacts(photoAssets[0])}
      />
      <TesseraBioCard
        bio={card.bio}
        title={invitations?.bioTitle ?? `About ${card.name}`}
        showPlaceholder={invitations !== undefined}
      />
      {showsAll && (
        <>
          <ProfileInterests interests={card.interests} />
          {prompt(0)}
          {(topPills.length > 0 || rows.length > 0) && <TesseraDetailsCard topPills={topPills} rows={rows} />}
          {photo(1)}
          {prompt(1)}
          {photo(2)}
          {prompt(2)}
          {photos.slice(3).map((_, index) => photo(index + 3))}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: space.md, paddingHorizontal: PROFILE_SIDE_GUTTER },
});
