import { Asset } from 'expo-asset';

/** The address of SQLite's compiled code. */
export const sqlWasmUrl = Asset.fromModule(require('sql.js/dist/sql-wasm-browser.wasm')).uri;
