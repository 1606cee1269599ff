/*
 * Draws the screen for writing down a recovery phrase, followed by a field for typing one in and a
 * long secret that may wrap anywhere. Only the field is live.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { RecoveryPhraseGrid } from '#app/ui/RecoveryPhraseGrid.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { SecretInput } from '#app/ui/SecretInput.tsx'
import { SecretText } from '#app/ui/SecretText.tsx'
import { Title } from '#app/ui/Title.tsx'

/**
 * Splitting at single spaces gives 12 entries, the number named in the title; a double space would
 * add an empty one.
 */
const words = 'orbit velvet business quiet lemon drift anchor maple signal copper strategy mountain'.split(
  ' ',
)

export function Secrets() {
  // Starts as the same words joined again, then goes its own way: editing the field leaves the
  // grid unchanged.
  const [phrase, setPhrase] = useState(words.join(' '))
  return (
    <PageShell narrow>
      <Title text="Paper is best. Whoever has them has your money, and nobody can give you new ones.">
        Write these 12 words down
      </Title>
      <RecoveryPhraseGrid words={words} />
      <Notice icon="eye">Check that nobody can see your screen. A screenshot may end up in a cloud.</Notice>
      <SecretInput label="Your recovery phrase" value={phrase} onChange={setPhrase} />
      <p className="z-mono">
        <SecretText wrap="anywhere" text="4c0ab6625fdd4b97f9725e3f91fdaabefeb6d482746a4af40f53399132fc61c1" />
      </p>
      <Footer>
        <BigButton>I wrote them down</BigButton>
      </Footer>
    </PageShell>
  )
}
