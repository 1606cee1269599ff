import { shortAddress } from '#lib/format/address.ts'

/** The hash of a transaction, short, leading to where anybody can look it up. */
export function ReceiptLink({ hash, href }: { hash: string; href?: string | undefined }) {
  const short = shortAddress(hash)
  if (!href) {
    return (
      <span className="z-mono" title={hash}>
        {short}
      </span>
    )
  }
  return (
    <a className="z-mono" href={href} target="_blank" rel="noopener noreferrer" title={hash}>
      {short}
    </a>
  )
}
