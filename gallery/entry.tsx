import { startApp } from '../src/device/startApp';

startApp(() => (require('./Gallery') as typeof import('./Gallery')).Gallery);
