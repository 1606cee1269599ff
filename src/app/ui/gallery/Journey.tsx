/*
 * Shows a transfer between two networks as a list of steps, with a title above and a button below.
 * Each step pairs a name with a state in "at", and the order of the array is the order of the
 * journey.
 */
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Title } from '#app/ui/Title.tsx'
import { Track } from '#app/ui/Track.tsx'

/**
 * Two tracks are needed to show the six states: the first runs through done, skipped, now and
 * later, the second holds failed and unsure. The last step of the first track has no note, and the
 * first step's note is an element with a receipt link, so notes of each kind are seen.
 */
export function Journey() {
  return (
    <PageShell narrow>
      <PanelBar onClose={() => undefined} />
      <Title text="About 40 seconds left. You can close this, it goes on by itself.">
        200 USDC is on its way to Solana
      </Title>
      <Track
        steps={[
          {
            name: 'Left Monad',
            note: (
              <>
                14:02:31 · <ReceiptLink hash="0x9f31a0cbb9d0c07e" href="https://example.org" />
              </>
            ),
            at: 'done',
          },
          {
            name: 'Swap through Relay',
            note: 'Replaced. The price moved before it was sent.',
            at: 'skipped',
          },
          { name: 'Changed into SOL', note: '0.9731 SOL, 0.2% better than promised', at: 'done' },
          { name: 'Crossing over', note: 'Usually takes half a minute', at: 'now' },
          { name: 'In your wallet on Solana', at: 'later' },
        ]}
      />
      <Track
        steps={[
          { name: 'Bridge to Solana', note: 'The bridge turned the amount down.', at: 'failed' },
          { name: 'Service fee', note: 'It may have gone through.', at: 'unsure' },
        ]}
      />
      <Footer>
        <BigButton variant="ghost">Tell me when it’s there</BigButton>
      </Footer>
    </PageShell>
  )
}
