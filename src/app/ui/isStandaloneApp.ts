export function isStandaloneApp(): boolean {
  // Home-screen apps of iOS only say it in a field of their own.
  const { standalone } = navigator as Navigator & { standalone?: boolean }
  return standalone === true || matchMedia('(display-mode: standalone)').matches
}
