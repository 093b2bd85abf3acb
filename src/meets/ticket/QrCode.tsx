import { View } from 'react-native';
import Svg, { Path, Rect } from 'react-native-svg';

/** Modules of light around the code, without which no reader finds it. */
const QUIET_ZONE = 3;

interface QrCodeProps {
  /** The rows of the code; "1" is dark. */
  code: readonly string[];
  size: number;
  label: string;
}

/** Dark on white in either theme: readers are used to nothing else. */
export function QrCode({ code, size, label }: QrCodeProps) {
  const side = code.length + 2 * QUIET_ZONE;
  return (
    <View accessible role="img" aria-label={label}>
      <Svg width={size} height={size} viewBox={`0 0 ${side} ${side}`}>
        <Rect width={side} height={side} fill="#FFFFFF" />
        <Path d={code.map(drawRow).join('')} fill="#1A0F1A" />
      </Svg>
    </View>
  );
}

/** One shape for each run of dark modules, all in one path, so that no light shows between two rows. */
const drawRow = (row: string, y: number): string =>
  [...row.matchAll(/1+/g)]
    .map(({ 0: run, index }) => `M${index + QUIET_ZONE} ${y + QUIET_ZONE}h${run.length}v1h-${run.length}z`)
    .join('');
