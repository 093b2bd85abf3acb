/*
 * Hands over a function, so AppRoot is loaded only when that runs.
 */
import { startApp } from '../device/startApp';

startApp(() => (require('./AppRoot') as typeof import('./AppRoot')).AppRoot);
