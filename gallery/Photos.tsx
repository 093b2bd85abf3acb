/*
 * Stacks photo blocks from the ordinary to the extreme, with no state. A null `uri` and a broken
 * one are separate cases: the first has nothing to load, the second fails while loading. The last
 * three blocks state their photo's size, which must agree with the figure drawn: 3:1, 1:4 and
 * 16:9. In the last, `faceX` and `focusX` are both 0.3, so the focus lies on the face, 480 pixels
 * into 1600.
 */
import { StyleSheet, View } from 'react-native';
import { PROFILE_SIDE_GUTTER } from '../src/ui/profilePhotoFrame';
import { TesseraPhotoBlock } from '../src/ui/TesseraPhotoBlock';
import { space } from '../src/ui/tokens';
import { figure, portrait } from './portraits';

/**
 * Every city gets the same coordinates, so they say nothing about how far away it is; the blocks
 * are given `distanceKm` separately, such as 3 for Harare and 704 for Victoria Falls.
 */
const place = (city: string) => ({ lat: -17.8, lng: 31, city, state: null, country: 'Zimbabwe' });

/** Each state of a photo, with names and places of every length. */
export const Photos = () => (
  <View style={styles.stack}>
    <TesseraPhotoBlock
      uri={portrait('tinashe-1')}
      isHero
      name="Tinashe"
      age={27}
      location={place('Harare')}
      distanceKm={3}
      verified
      lastActive="Active now"
    />
    <TesseraPhotoBlock
      uri={portrait('nokuthula-1')}
      isHero
      name="Nokuthula Thandolwenkosi Mthunzi-Ncube"
      age={31}
      location={place('Victoria Falls and Hwange District')}
      distanceKm={704}
      verified
      lastActive="Active this week"
    />
    <TesseraPhotoBlock uri={null} isHero name="O&#39;Brien &amp;amp; Co" age={40} location={null} distanceKm={0.4} />
    <TesseraPhotoBlock uri="data:image/png,broken" isHero name="Farai" location={place('Mutare')} />
    <TesseraPhotoBlock uri={portrait('rudo-1')} loadEnabled={false} gradientColors={['#2D1B2E', '#5A3A4A']} />
    <TesseraPhotoBlock uri={figure(120, { width: 3000, height: 1000 })} photoWidth={3000} photoHeight={1000} />
    <TesseraPhotoBlock uri={figure(60, { width: 300, height: 1200 })} photoWidth={300} photoHeight={1200} />
    <TesseraPhotoBlock
      uri={figure(0, { width: 1600, height: 900, faceX: 0.3 })}
      photoWidth={1600}
      photoHeight={900}
      focusX={0.3}
    />
  </View>
);

/**
 * The padding is the side gutter from profilePhotoFrame, so the blocks keep the same distance from
 * the edge as that frame defines.
 */
const styles = StyleSheet.create({ stack: { gap: space.md, padding: PROFILE_SIDE_GUTTER } });
