import { StyleSheet, View } from 'react-native';
import { ProfileInterests } from '../src/ui/ProfileInterests';
import { PROFILE_SIDE_GUTTER } from '../src/ui/profilePhotoFrame';
import { TesseraBioCard } from '../src/ui/TesseraBioCard';
import { TesseraDetailsCard } from '../src/ui/TesseraDetailsCard';
import { TesseraPhotoBlock } from '../src/ui/TesseraPhotoBlock';
import { TesseraPromptCard } from '../src/ui/TesseraPromptCard';
import { space } from '../src/ui/tokens';
import { portrait } from './portraits';

/** A whole profile, then what its owner sees where something is missing. */
export const Profile = () => (
  <View style={styles.stack}>
    <TesseraPhotoBlock
      uri={portrait('rutendo-1')}
      isHero
      name="Rutendo"
      age={24}
      location={{ lat: -20.15, lng: 28.58, city: 'Bulawayo', state: null, country: 'Zimbabwe' }}
      distanceKm={12.5}
      verified
      lastActive="Active today"
    />
    <TesseraBioCard
      title="About Rutendo"
      bio="Architecture student, Sunday baker &amp; the loudest voice at Barbourfields. I'll cook if you do the dishes."
    />
    <ProfileInterests
      interests={[
        'Afro house',
        'Hiking in Matobo',
        'Baking',
        'Football',
        'Chess',
        'Street photography',
        'Long walks through the msasa woods after the first rain of November',
      ]}
    />
    <TesseraPromptCard question="The way to my heart" answer="Sadza, good music and somebody who calls back." />
    <TesseraDetailsCard
      topPills={[
        { icon: 'resize', label: '168 cm' },
        { icon: 'school', label: 'NUST' },
        { icon: 'wine', label: 'Socially' },
        { icon: 'people', label: "Doesn't have children" },
      ]}
      rows={[
        { icon: 'heart', label: 'Looking for a long-term relationship' },
        { icon: 'home', label: 'Wants children, but not before the house that she is drawing stands' },
        { icon: 'book', label: 'Christian' },
      ]}
    />
    <TesseraPhotoBlock uri={portrait('rutendo-2')} />
    <TesseraPromptCard
      question="Two truths and a lie"
      answer="I met a lion, I speak five languages, I never lose at draughts."
    />
    <TesseraDetailsCard rows={[]} topPills={[{ icon: 'resize', label: '168 cm' }]} />
    <TesseraBioCard title="About you" bio="  " showPlaceholder />
    <TesseraPromptCard question="Your first prompt" answer="" showPlaceholder />
  </View>
);

const styles = StyleSheet.create({ stack: { gap: space.md, padding: PROFILE_SIDE_GUTTER } });
