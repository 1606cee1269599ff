import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'

export function Working({ label }: { label: string }) {
  return (
    <Footer>
      <BigButton busy>{label}</BigButton>
    </Footer>
  )
}
