import { register } from 'node:module'
import { parentPort } from 'node:worker_threads'

// What the main thread set up for TypeScript files doesn't reach this one.
if (!process.features.typescript) register('../typescript.mjs', import.meta.url)
const { answerGrind } = await import('#pq/bitcoin/search/GrindRequest.ts')

parentPort.on('message', (request) => parentPort.postMessage(answerGrind(request)))
