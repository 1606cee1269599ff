/*
 * Fetches a pinned model file through the runtime's cache and returns it only once its SHA-256
 * equals the pin. A match is remembered in a short local list, so a later start can return the
 * cached file without hashing it again. A mismatch removes the model and throws, and both download
 * and hashing report through the same progress callback.
 */
import type { ModelManager } from '@wllama/wllama'
import { createSHA256 } from 'hash-wasm'

import type { LoadProgress } from '#agent/backend/agentBackend.ts'
import { backendT } from '#agent/backend/texts.ts'
import { agentKeys } from '#config/storageKeys/agent.ts'
import { attempt } from '#lib/attempt.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'
import { UserError } from '#lib/UserError.ts'

import type { CpuModelPin } from './modelPins.ts'

const KEPT = 8

/** The pinned file from the runtime's cache or the hub. The runtime itself compares only sizes. */
export async function verifiedModelFile(
  cache: ModelManager,
  { url, sha256 }: CpuModelPin,
  progress: LoadProgress,
): Promise<Blob> {
  // Asked before the download, because afterwards the cache would list the file whether or not it
  // had just been fetched.
  const isCached = (await cache.getModels()).some((model) => model.url === url)
  const model = await cache.getModelOrDownload(
    { url },
    {
      progressCallback: ({ loaded, total }) => {
        const size = total > 0 ? `${megabytes(loaded)} / ${megabytes(total)}` : megabytes(loaded)
        progress(total > 0 ? loaded / total : 0, backendT('local.downloading', { size }))
      },
    },
  )
  const [file, ...more] = await model.open()
  if (!file || more.length > 0) throw new UserError(backendT('local.singleFile'))

  // The list spares hashing a gigabyte at each start. It says nothing about a file that was fetched anew.
  const key = `${url}|${sha256}|${file.size}`
  const verified = readLocalList(agentKeys.verifiedModels)
  if (isCached && verified.includes(key)) return file
  // The key leaves the stored list before hashing begins, so a check that fails or is cut short
  // leaves no entry vouching for the file.
  const others = verified.filter((known) => known !== key)
  remember(others)
  if ((await digest(file, progress)) !== sha256) {
    await model.remove().catch(() => undefined)
    throw new UserError(backendT('local.checksum'))
  }
  remember([...others, key])
  return file
}

/**
 * New keys are appended, so keeping the tail drops the oldest ones first.
 */
function remember(keys: readonly unknown[]): void {
  attempt(() => writeLocalList(agentKeys.verifiedModels, keys.slice(-KEPT)))
}

const megabytes = (bytes: number) => `${(bytes / 1e6).toFixed(0)}MB`

async function digest(file: Blob, progress: LoadProgress): Promise<string> {
  const hash = await createSHA256()
  let hashed = 0
  // Starts below zero so that 0% is reported too; later parts that stay within the same whole
  // percent cause no call.
  let shown = -1
  const write = (part: Uint8Array) => {
    hash.update(part)
    hashed += part.length
    const percent = Math.floor((100 * hashed) / file.size)
    if (percent !== shown) progress(hashed / file.size, backendT('local.verifying', { percent }))
    shown = percent
  }
  await file.stream().pipeTo(new WritableStream({ write }))
  return hash.digest()
}
