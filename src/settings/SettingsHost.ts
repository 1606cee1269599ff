export interface SettingsHost {
  onClose: () => void
  /** Closes what the settings stand in, before the other shell takes its place. */
  onShell?: ((switchShell: () => void) => void) | undefined
}
