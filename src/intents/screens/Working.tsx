import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'

/** In the place of a screen's buttons while it reserves or pays. */
export function Working({ label }: { label: string }) {
  return (
    <Footer>
      <BigButton busy>{label}</BigButton>
    </Footer>
  )
}
