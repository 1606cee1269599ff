import { ExtensionDownload } from '#shell/install/ExtensionDownload.tsx'
import { InstallButton } from '#shell/install/InstallButton.tsx'
import { StoreBadge } from '#shell/install/StoreBadge.tsx'

/** At the foot of the screens before the wallet: the other ways to have it. */
export function GetTheApp({ canInstall = false }: { canInstall?: boolean }) {
  return (
    <>
      {canInstall && <InstallButton />}
      <StoreBadge />
      <ExtensionDownload />
    </>
  )
}
