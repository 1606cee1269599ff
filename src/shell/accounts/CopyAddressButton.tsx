import { Icon } from '#app/ui/Icon.tsx'
import { markClipboardWrite } from '#app/ui/secureCopy.ts'
import { useCopied } from '#app/ui/useCopied.ts'
import { shortAddress } from '#lib/format/address.ts'

import { useAccountsT } from './texts.ts'

/** For the head of a large screen. Only EVM addresses are the same everywhere, so others have no button. */
export function CopyAddressButton({ address }: { address: string }) {
  const t = useAccountsT()
  const { copied, press } = useCopied(() => copyQuietly(address))
  if (!address.startsWith('0x')) return null
  return (
    <button className="z-chip z-wide-only" type="button" title={t('copyAddr.title')} onClick={press}>
      {copied ? t('copyAddr.copied') : <span className="z-mono">{shortAddress(address)}</span>}
      <Icon name={copied ? 'check' : 'copy'} small />
    </button>
  )
}

async function copyQuietly(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    return false
  }
  markClipboardWrite()
  return true
}
