/*
 * Assembles whole SVG documents as strings, either a bare scene for a cover or a person in front
 * of one. For a portrait, look and shot are merged into one face, which hair, body and head
 * drawing then share. Later elements paint over earlier ones, so the order of concatenation is the
 * depth order, ending with the light and shade overlays.
 */
import { box, fade, group, path, randomFrom } from './brush';
import { type Clothes, drawBody } from './clothes';
import { drawFace, type Face } from './face';
import { drawHair, type Hair } from './hair';
import { SCENES, type SceneName } from './scenes';

export interface Look {
  face: Omit<Face, 'hair'>;
  hair: Hair;
}

export interface Shot {
  scene: SceneName;
  clothes: Clothes;
  /** Degrees; the head leans to the side. */
  lean?: number;
  /** How near the camera is; 1 shows head and shoulders. */
  near?: number;
  x?: number;
  turn?: number;
  smile?: Face['smile'];
}

export const WIDTH = 800;
export const HEIGHT = 1000;
export const COVER_HEIGHT = 500;

/**
 * Hair drawings refer to these filters by id, so a size removed here leaves them without a target.
 * The wide margins keep the blur from being cut off.
 */
const soft = [1, 2, 4, 6, 14, 24]
  .map(
    (size) =>
      `<filter id="soft${size}" x="-60%" y="-60%" width="220%" height="220%"><feGaussianBlur stdDeviation="${size}"/></filter>`,
  )
  .join('');

/** A scene without anybody in it, cut to the wide frame of an event's cover. */
export function drawCover(name: SceneName, top: number): string {
  const { picture } = SCENES[name](randomFrom(name));
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${COVER_HEIGHT}" viewBox="0 ${top} ${WIDTH} ${COVER_HEIGHT}">
    <defs>${soft}</defs>${picture}
  </svg>`;
}

export function drawPortrait(name: string, look: Look, shot: Shot): string {
  // Scene and hair share this generator in turn, so a scene that draws one more number also
  // changes the hair.
  const random = randomFrom(name);
  const scene = SCENES[shot.scene](random);
  const face: Face = {
    ...look.face,
    hair: look.hair.colour,
    turn: shot.turn ?? 0,
    smile: shot.smile ?? look.face.smile,
  };
  const hair = drawHair(random, look.hair, face);
  const { x = 0, near = 1, lean = 0 } = shot;
  const head = `transform="rotate(${lean} 0 210)"`;
  // Back hair, body, then face and front hair. Only the head groups lean, pivoting below the face
  // at y 210.
  const person = group(hair.behind, head) + drawBody(face, shot.clothes) + group(drawFace(face) + hair.front, head);
  // Moving closer also lowers the figure: near 1.1 adds 6 units and scales by 1.276.
  const place = `transform="translate(${400 + x} ${478 + (near - 1) * 60}) scale(${1.16 * near})"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">
    <defs>${soft}
      ${fade(
        'warm',
        [
          [0, scene.light, 0.55],
          [0.5, scene.light, 0],
          [1, scene.shade, 0.5],
        ],
        'x1="0" y1="0" x2="1" y2="0.7"',
      )}
      ${fade('ground', [
        [0.6, scene.shade, 0],
        [1, scene.shade, 0.55],
      ])}
    </defs>
    ${group(scene.picture, 'transform="translate(-56 -70) scale(1.14)"')}
    ${group(person, place)}
    ${box(0, 0, WIDTH, HEIGHT, 'url(#warm)', 'style="mix-blend-mode:soft-light"')}
    ${path(`M0,0H${WIDTH}V${HEIGHT}H0Z`, 'url(#ground)', 'style="mix-blend-mode:multiply" opacity=".6"')}
  </svg>`;
}
