import { Logo } from './Logo.tsx'

/** Heads a page that is opened by its own address, also by somebody who has no wallet. */
export function BrandBar() {
  return (
    <header className="z-bar">
      <Logo size={36} />
      <p className="z-name">ZELVAR</p>
    </header>
  )
}
