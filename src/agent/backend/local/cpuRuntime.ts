import { Wllama } from '@wllama/wllama'
import compatScript from '@wllama/wllama-compat/wasm/wllama.js?url'
import compatModule from '@wllama/wllama-compat/wasm/wllama.wasm?url'
import mainModule from '@wllama/wllama/esm/wasm/wllama.wasm?url'

/** The CPU runtime, from the app's own files. Its wasm is fetched when a model loads. */
export function createCpuRuntime(): Wllama {
  const runtime = new Wllama({ default: mainModule }, { parallelDownloads: 3, suppressNativeLog: true })
  // Without this, Safari fetches its build from a public CDN.
  runtime.setCompat({ worker: compatScript, wasm: new URL(compatModule, location.href).href })
  return runtime
}
