/** A page of its own for the road of a photo: picked, cropped, queued, uploaded, and drawn in long lists. */
import { startApp } from '../src/device/startApp';

startApp(() => (require('./MediaShelf') as typeof import('./MediaShelf')).MediaShelf);
