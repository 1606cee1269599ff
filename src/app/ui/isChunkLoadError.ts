const LOST_CODE =
  /loading chunk|failed to fetch dynamically imported module|error loading dynamically imported module|importing a module script failed|chunkloaderror/i

/** Whether the code of a screen couldn't be fetched, usually because a newer version replaced it. */
export function isChunkLoadError(error: unknown): boolean {
  return LOST_CODE.test(error instanceof Error ? `${error.name} ${error.message}` : String(error))
}
