// The runtimes have no error codes, and errors from the GPU worker arrive as plain texts.

const OUT_OF_MEMORY = /out of memory|failed to allocate|cannot enlarge|bad_alloc|allocation failed|aborted/i
const GPU_UNSUPPORTED =
  /shader-f16|f16 |not support|unsupported|no available adapter|requestadapter|gpudevice|device (?:is |was )?lost|createdevice|webgpu/i

const textOf = (error: unknown) =>
  error instanceof Error ? `${error.name}: ${error.message}` : String(error)

export const isOutOfMemory = (error: unknown): boolean => OUT_OF_MEMORY.test(textOf(error))

export const isGpuUnsupported = (error: unknown): boolean => GPU_UNSUPPORTED.test(textOf(error))

/** A lighter model may still load. */
export const isModelLoadFailure = (error: unknown): boolean => isOutOfMemory(error) || isGpuUnsupported(error)
