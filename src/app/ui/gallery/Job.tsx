/*
 * Shows a long search in progress, with a title, a count of tries, facts and a way to cancel, all
 * as fixed text.
 */
import { LongJob } from '#app/ui/LongJob.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'

/**
 * The figures are strings and don't advance. The bar gets no close handler, so cancelling is the
 * one action wired here.
 */
export function Job() {
  return (
    <Panel label="Bitcoin vault">
      <PanelBar title="Bitcoin vault" note="Sending 0.0125 BTC" />
      <LongJob
        title="Searching, about 4 minutes to go"
        text="Anything from 24 seconds to 20 minutes. It is luck, so the estimate doesn’t count down."
        progress="1,284,505,600 tries so far"
        facts={{ 'Running for': '2 min 24 s', Speed: '8.9M tries a second' }}
        cancel="Stop the search"
        onCancel={() => undefined}
        note="Nothing is signed yet."
      >
        <Notice icon="eye">Keep this page in front. Hidden, it slows down.</Notice>
      </LongJob>
    </Panel>
  )
}
