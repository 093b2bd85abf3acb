import { runningUpdate } from '../device/appUpdates';

const STORE_CHANNELS = ['production', 'production-play'];

/** Whether this build came from the store; the others are downloaded from the website. */
export const isGooglePlayBuild = (): boolean => STORE_CHANNELS.includes(runningUpdate.channel ?? '');

/** The Explore and Likes tabs are always there on Android. */
export const hideExploreOnIos = (): boolean => false;
