/** For long work, which a sleeping device doesn't do. Browsers give the screen back whenever the page is hidden, so it is asked for anew. */
export function keepScreenOn(): () => void {
  const { wakeLock } = navigator as { wakeLock?: WakeLock }
  if (!wakeLock) return () => undefined
  let held: Promise<WakeLockSentinel | undefined> = Promise.resolve(undefined)
  const ask = () => {
    if (document.visibilityState === 'visible') held = wakeLock.request('screen').catch(() => undefined)
  }
  ask()
  document.addEventListener('visibilitychange', ask)
  return () => {
    document.removeEventListener('visibilitychange', ask)
    void held.then((lock) => lock?.release()).catch(() => undefined)
  }
}
