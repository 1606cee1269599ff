/*
 * Runs the search filter as a compute shader and returns the matching locktimes in ascending
 * order. A run loads its job into GPU buffers, unless it's there already, then goes through the
 * range in batches; each batch writes the parameters, dispatches and reads the hits back. All of
 * this shares one `params` array and one set of buffers, so the runner lines calls up and lets one
 * finish before the next begins.
 */
import type { GrindJob } from '#core/pq/bitcoin/search/GrindJob.ts'
import { prefixBitmap } from '#core/pq/bitcoin/search/grindFilterCpu.ts'
import {
  GRIND_KERNEL,
  KERNEL_HITS,
  KERNEL_PARAMS,
  writeGrindTail,
} from '#core/pq/bitcoin/search/grindKernel.ts'

import type { GrindRunner } from './GrindBackend.ts'

export interface GpuGrind {
  runner: GrindRunner
  /** The GPU's name, as far as it tells. */
  adapter: string
  destroy: () => void
}

export interface GpuGrindOptions {
  powerPreference?: GPUPowerPreference
  /** The most locktimes of one dispatch. A long one would freeze the screen. */
  batch?: number
}

const WORKGROUP = 256
/** A row of workgroups in the kernel's grid. */
const ROW = 2 ** 20

/** Nothing on devices without a usable GPU. */
export async function createGpuGrind(
  gpu: GPU | undefined,
  { powerPreference = 'high-performance', batch = 2 ** 24 }: GpuGrindOptions = {},
): Promise<GpuGrind | undefined> {
  // Both a missing `gpu` and a refused adapter end in undefined. Later failures, of the device or
  // the pipeline, reject instead.
  const adapter = await gpu?.requestAdapter({ powerPreference })
  if (!adapter) return undefined
  const device = await adapter.requestDevice()
  const module = device.createShaderModule({ code: GRIND_KERNEL })
  const pipeline = await device.createComputePipelineAsync({
    layout: 'auto',
    compute: { module, entryPoint: 'main' },
  })
  const params = new Uint32Array(KERNEL_PARAMS.words)
  // One word for the number of hits, then a place for each of up to `KERNEL_HITS`, at 4 bytes a
  // word.
  const outputBytes = 4 * (KERNEL_HITS + 1)
  const bufferOf = (size: number, usage: number) => device.createBuffer({ size, usage })
  const { STORAGE, COPY_SRC, COPY_DST, MAP_READ } = GPUBufferUsage
  const paramsBuffer = bufferOf(params.byteLength, STORAGE | COPY_DST)
  const output = bufferOf(outputBytes, STORAGE | COPY_SRC | COPY_DST)
  // WebGPU doesn't let a storage buffer be mapped for reading, so results are copied into this
  // one.
  const readback = bufferOf(outputBytes, MAP_READ | COPY_DST)
  let loaded: { job: GrindJob; buffers: GPUBuffer[]; bindings: GPUBindGroup } | undefined

  const filled = (words: Uint32Array<ArrayBuffer>): GPUBuffer => {
    const buffer = bufferOf(words.byteLength, STORAGE | COPY_DST)
    device.queue.writeBuffer(buffer, 0, words)
    return buffer
  }

  const load = (job: GrindJob): GPUBindGroup => {
    // Compared by identity: the same object is taken as loaded, so a job must not be changed in
    // place between runs.
    if (loaded?.job === job) return loaded.bindings
    loaded?.buffers.forEach((buffer) => buffer.destroy())
    const { bitmap, shift } = prefixBitmap(job)
    // A buffer can't be empty.
    const buffers = [filled(Uint32Array.from(job.prefixes.length > 0 ? job.prefixes : [0])), filled(bitmap)]
    // Binding numbers follow the array's order, which has to match the kernel: parameters 0,
    // prefixes 1, bitmap 2, output 3.
    const bindings = device.createBindGroup({
      layout: pipeline.getBindGroupLayout(0),
      entries: [paramsBuffer, ...buffers, output].map((buffer, binding) => ({
        binding,
        resource: { buffer },
      })),
    })
    writeGrindTail(params, KERNEL_PARAMS.z1, job.z1)
    writeGrindTail(params, KERNEL_PARAMS.z0, job.z0)
    params[KERNEL_PARAMS.prefixBits] = job.prefixBits
    params[KERNEL_PARAMS.prefixCount] = job.prefixes.length
    params[KERNEL_PARAMS.bitmapShift] = shift
    loaded = { job, buffers, bindings }
    return bindings
  }

  const dispatch = async (bindings: GPUBindGroup, from: number, count: number): Promise<number[]> => {
    params[KERNEL_PARAMS.from] = from
    params[KERNEL_PARAMS.count] = count
    device.queue.writeBuffer(paramsBuffer, 0, params)
    // Sets just the hit counter back to zero. Hits of an earlier dispatch may remain behind it,
    // but nothing past the new count is read.
    device.queue.writeBuffer(output, 0, new Uint32Array(1))
    const commands = device.createCommandEncoder()
    const pass = commands.beginComputePass()
    pass.setPipeline(pipeline)
    pass.setBindGroup(0, bindings)
    // WebGPU's default limit is 65,535 workgroups in one dimension, and 2 ** 24 locktimes would
    // need 65,536 in a single row. As a grid they take 4096 by 16.
    if (count > ROW) pass.dispatchWorkgroups(ROW / WORKGROUP, Math.ceil(count / ROW))
    else pass.dispatchWorkgroups(Math.ceil(count / WORKGROUP))
    pass.end()
    commands.copyBufferToBuffer(output, 0, readback, 0, outputBytes)
    device.queue.submit([commands.finish()])
    await readback.mapAsync(GPUMapMode.READ)
    // Copied with `slice`, because unmapping detaches the mapped memory.
    const words = new Uint32Array(readback.getMappedRange().slice(0))
    readback.unmap()

    const found = words[0] as number
    if (found <= KERNEL_HITS) return [...words.subarray(1, found + 1)]
    // Some found no place. Smaller parts have fewer.
    if (count <= WORKGROUP) throw new Error('the prefix table is too dense for the GPU filter')
    // The halves run one after the other, as they share the buffers; 1001 locktimes split into 500
    // and 501.
    const half = Math.floor(count / 2)
    const first = await dispatch(bindings, from, half)
    return first.concat(await dispatch(bindings, from + half, count - half))
  }

  const run: GrindRunner = async (job, from, count, signal) => {
    const bindings = load(job)
    let hits: number[] = []
    // An abort is noticed between batches, and the run then returns the hits so far without an
    // error. With the default batch, 40,000,000 locktimes take three dispatches, the last of
    // 6,445,568.
    for (let offset = 0; offset < count && !signal?.aborted; offset += batch)
      hits = hits.concat(await dispatch(bindings, from + offset, Math.min(batch, count - offset)))
    // Shader invocations run in parallel and don't write their hits in order.
    return hits.toSorted((one, other) => one - other)
  }

  let turn: Promise<unknown> = Promise.resolve()
  return {
    adapter: nameOf(adapter.info),
    // The buffers serve one call at a time.
    runner: (...args) => {
      const mine = turn.then(() => run(...args))
      // The queue swallows a failure so the next call still gets its turn, while the caller sees
      // it through `mine`.
      turn = mine.catch(() => undefined)
      return mine
    },
    destroy: () => {
      for (const buffer of [paramsBuffer, output, readback, ...(loaded?.buffers ?? [])]) buffer.destroy()
      device.destroy()
    },
  }
}

function nameOf({ vendor, architecture, device, description }: GPUAdapterInfo): string {
  // Browsers may leave these fields empty, so empty ones are dropped before joining.
  return [vendor, architecture, device, description].filter(Boolean).join(' ') || 'unknown adapter'
}
