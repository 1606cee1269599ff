// Hosts the GPU runtime, so that a model doesn't block the page. One for each loaded model.

import { WebWorkerMLCEngineHandler } from '@mlc-ai/web-llm'

const handler = new WebWorkerMLCEngineHandler()
self.addEventListener('message', (event) => handler.onmessage(event))
