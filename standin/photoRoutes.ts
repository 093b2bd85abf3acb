/*
 * Lets a member list, add, replace, reorder and remove photos. A form, an upload session and a
 * known address are the ways in, and new photos from each go through addPhoto. A replacement waits
 * in member.photos beside the photo it is meant for, with `replaces` set, until settleReplacements
 * deals with it. That happens when photoList runs, not on a timer, so a verdict in world.checks
 * takes effect at the next listing.
 */
import { idOf, optionalNumber, textField } from './fields';
import { formFile } from './forms';
import { memberRoute, Refusal, type Route } from './http';
import { type Member, type Photo, shownPhotos } from './members';
import { pictureUrl } from './profileViews';
import { discardUpload, keepPicture, openUpload, uploadedPicture } from './uploads';
import { timeNow, type World } from './world';

const MAX_PHOTOS = 6;
/** Long enough for the app to show that a photo is being looked at. */
const CHECK_MS = 2500;

/**
 * checkedAt is an ISO time, which as text sorts in order of time. While checks are held no photo
 * passes, however old it is.
 */
const isChecked = (world: World, photo: Photo): boolean =>
  world.checks.photo !== 'held' && photo.checkedAt <= timeNow();

/** A replacement that has been looked at takes the old photo's place, or stays away. */
function settleReplacements(world: World, member: Member): void {
  // filter makes a new array, so member.photos can be replaced inside the loop.
  for (const photo of member.photos.filter(({ replaces }) => replaces !== null)) {
    const old = member.photos.find(({ id }) => id === photo.replaces);
    if (!isChecked(world, photo)) continue;
    if (world.checks.photo === 'approved' || !old) {
      // Taken out of its waiting place first, or it would be in the list twice: with C waiting for
      // A, [A, B, C] becomes [A, B] and then [C, B]. If A is gone, C goes to the end.
      member.photos = member.photos.filter((one) => one !== photo);
      member.photos = old ? member.photos.map((one) => (one === old ? photo : one)) : [...member.photos, photo];
      photo.replaces = null;
    } else if (old.replacement && world.checks.photo !== 'held') {
      // The new photo keeps its `replaces`, so a later approval can still put it in place.
      old.replacement.status = world.checks.photo;
    }
  }
}

function photoList(world: World, member: Member) {
  settleReplacements(world, member);
  const photos = shownPhotos(member);
  return photos.map((photo, index) => ({
    id: photo.id,
    url: pictureUrl(world, photo.picture),
    is_primary: index === 0,
    moderation_status: isChecked(world, photo) ? 'approved' : 'processing',
    can_remove: photos.length > 1,
    replacement: photo.replacement,
  }));
}

function addPhoto(world: World, member: Member, picture: string, replacesId: number | null) {
  // Null or an unknown id finds nothing, and the photo is then added as an ordinary one.
  const old = shownPhotos(member).find(({ id }) => id === replacesId);
  const photo: Photo = {
    id: world.nextId(),
    picture,
    checkedAt: new Date(Date.now() + CHECK_MS).toISOString(),
    replaces: old?.id ?? null,
    replacement: null,
  };
  if (old) old.replacement = { photo_id: photo.id, status: 'checking' };
  member.photos.push(photo);
  return { id: photo.id, url: pictureUrl(world, picture) };
}

function requireRoom(member: Member): void {
  if (shownPhotos(member).length >= MAX_PHOTOS) throw new Refusal(400, 'Photo limit reached');
}

function requirePhoto(member: Member, id: number): Photo {
  const photo = shownPhotos(member).find((one) => one.id === id);
  if (!photo) throw new Refusal(404, 'Photo not found');
  return photo;
}

export const photoRoutes: readonly Route[] = [
  memberRoute('GET', '/profiles/me/photos', ({ world, member }) => photoList(world, member)),
  memberRoute('POST', '/profiles/me/photos', ({ world, member, headers, raw }) => {
    requireRoom(member);
    return addPhoto(world, member, keepPicture(world, formFile(headers, raw)), null);
  }),
  memberRoute('POST', '/profiles/me/photos/uploads', ({ world, member, body }) => {
    const replaces = optionalNumber(body, 'replaces_photo_id');
    // A replacement needs no room, as it takes over a place: a member with six photos can still
    // swap one.
    if (replaces) requirePhoto(member, replaces);
    else requireRoom(member);
    return openUpload(world, member, 'photo', textField(body, 'mime_type'));
  }),
  memberRoute('POST', '/profiles/me/photos/uploads/:id/finalize', ({ world, member, params, body }) => {
    const picture = uploadedPicture(world, member, 'photo', idOf(params.id));
    // Has to come before requireRoom, or finalizing the sixth photo a second time would be refused
    // because the profile is full.
    const finished = member.photos.find((photo) => photo.picture === picture);
    if (finished) return { id: finished.id, url: pictureUrl(world, picture) };
    const replaces = optionalNumber(body, 'replaces_photo_id');
    if (!replaces) requireRoom(member);
    return addPhoto(world, member, picture, replaces);
  }),
  memberRoute('DELETE', '/profiles/me/photos/uploads/:id', ({ world, member, params }) =>
    discardUpload(world, member, 'photo', idOf(params.id)),
  ),
  memberRoute('POST', '/profiles/me/photos/url', ({ world, member, body }) => {
    const url = textField(body, 'url');
    if (!url.startsWith('https://')) throw new Refusal(400, 'Only HTTPS URLs are allowed');
    const known = member.photos.find(({ picture }) => pictureUrl(world, picture) === url);
    if (known) return { id: known.id, url };
    // The picture's name is the part right after /media/, so a path of /media/abc/full gives
    // 'abc'.
    const picture = /\/media\/([^/]+)\//.exec(url)?.[1];
    if (!picture) throw new Refusal(400, 'This photo is not hosted here');
    requireRoom(member);
    return addPhoto(world, member, picture, null);
  }),
  memberRoute('DELETE', '/profiles/me/photos/:id', ({ member, params }) => {
    const photo = requirePhoto(member, idOf(params.id));
    if (shownPhotos(member).length === 1) throw new Refusal(400, 'Your profile needs at least one photo.');
    // Replacements that wait for this photo go with it; otherwise the next settling could add them
    // at the end as photos of their own.
    member.photos = member.photos.filter((one) => one !== photo && one.replaces !== photo.id);
    return undefined;
  }),
  memberRoute('POST', '/profiles/me/photos/:id/primary', ({ world, member, params }) => {
    const photo = requirePhoto(member, idOf(params.id));
    // The first place is what makes a photo primary; the others keep their order behind it.
    member.photos = [photo, ...member.photos.filter((one) => one !== photo)];
    return photoList(world, member);
  }),
];
