const LOST_CODE =
  /loading chunk|failed to fetch dynamically imported module|error loading dynamically imported module|importing a module script failed|unable to preload css|chunkloaderror/i

/** Whether the code of a screen couldn't be fetched, because a newer version has replaced it or there is no connection. */
export function isChunkLoadError(error: unknown): boolean {
  return LOST_CODE.test(error instanceof Error ? `${error.name} ${error.message}` : String(error))
}
