// Tests run in Node, which reads SQLite's compiled code from the package.
module.exports = { sqlWasmUrl: require.resolve('sql.js/dist/sql-wasm.wasm') };
