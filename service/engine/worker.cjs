// A plain script: worker threads don't read TypeScript. Lines of text go in and out.
const { readFileSync } = require('node:fs')
const { parentPort } = require('node:worker_threads')
const Stockfish = require('fairy-stockfish-nnue.wasm/stockfish.js')

// The package can't find its own file here.
const wasmBinary = readFileSync(require.resolve('fairy-stockfish-nnue.wasm/stockfish.wasm'))

Stockfish({ wasmBinary }).then((engine) => {
  engine.addMessageListener((line) => parentPort.postMessage(line))
  parentPort.on('message', (command) => engine.postMessage(command))
})
