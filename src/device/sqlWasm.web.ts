import { Asset } from 'expo-asset';

/** Where the browser finds SQLite's compiled code. */
export const sqlWasmUrl = Asset.fromModule(require('sql.js/dist/sql-wasm-browser.wasm')).uri;
