/*
 * Draws a still first screen: the brand, two lines of text and three buttons to create, sign in or
 * use a phrase. The buttons get no handler here, and the component takes no props and keeps no
 * state.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'

export function Welcome() {
  return (
    <PageShell centered>
      <Halo size={520} className="z-halo--welcome" />
      <div className="z-brand">
        <Logo />
        <h1>ZELVAR</h1>
        <p className="z-head">Money with nobody in between.</p>
        <p className="z-text">Your keys live on this device. We can’t see them, freeze them or lose them.</p>
      </div>
      <div className="z-stack">
        <BigButton icon="touch">Create with Face ID</BigButton>
        <BigButton variant="ghost">Sign in with Face ID</BigButton>
        <BigButton variant="ghost">I have a phrase</BigButton>
      </div>
    </PageShell>
  )
}
