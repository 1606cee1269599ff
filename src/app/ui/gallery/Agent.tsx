import { useEffect, useState } from 'react'

import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Answer } from '#app/ui/talk/Answer.tsx'
import { Bubble } from '#app/ui/talk/Bubble.tsx'
import { Conversation } from '#app/ui/talk/Conversation.tsx'
import { MessageComposer } from '#app/ui/talk/MessageComposer.tsx'
import { ProposalCard } from '#app/ui/talk/ProposalCard.tsx'
import { TalkPage } from '#app/ui/talk/TalkPage.tsx'

const nothing = () => undefined
const Surface = location.search.includes('sheet') ? BottomSheet : Panel
const reply = 'You are up $261.40. Most of it is MON, which rose 4.1%. ETH slipped a little.'.split(' ')

/** Any question gets the same answer, word by word. &sheet puts the talk on a sheet. */
export function Agent() {
  const [draft, setDraft] = useState('')
  const [turns, setTurns] = useState([
    { question: 'Stake 300 MON', words: 3 },
    { question: 'Put 200 of my USDC into MON', words: 3 },
  ])
  const [running, setRunning] = useState(false)
  const streaming = running && (turns.at(-1)?.words ?? 0) < reply.length
  useEffect(() => {
    if (!streaming) return undefined
    const timer = setInterval(
      () =>
        setTurns((all) =>
          all.map((turn) => (turn === all.at(-1) ? { ...turn, words: turn.words + 1 } : turn)),
        ),
      150,
    )
    return () => clearInterval(timer)
  }, [streaming])
  return (
    <Surface label="Ask" onClose={nothing}>
      <PanelBar title="Ask" note="On-device · private" onClose={nothing} />
      <TalkPage>
        <Conversation label="Conversation" messages={turns}>
          {({ question, words }, at) => [
            <Bubble key={`question ${at}`} mine>
              {question}
            </Bubble>,
            at < 2 ? (
              <Proposal key={at} unattended={at === 0} />
            ) : (
              <Answer
                key={at}
                text={reply.slice(0, words).join(' ')}
                streaming={streaming && at === turns.length - 1}
              />
            ),
          ]}
        </Conversation>
        <MessageComposer
          earlier={[]}
          label="Ask the agent"
          value={draft}
          onChange={setDraft}
          send="Send"
          onSend={(question) => {
            setTurns([...turns, { question, words: 0 }])
            setRunning(true)
            setDraft('')
          }}
          stop={streaming ? { label: 'Stop', onStop: () => setRunning(false) } : undefined}
          note="It runs on this device, and can be wrong."
        />
      </TalkPage>
    </Surface>
  )
}

function Proposal({ unattended }: { unattended: boolean }) {
  const [spent, setSpent] = useState(false)
  return unattended ? (
    <Answer text="Autopilot covers this.">
      <ProposalCard
        icon="sprout"
        title="Stake 300 MON"
        note="Runs without a review."
        button="Stake now"
        unattended
        spent={spent}
        onPress={() => setSpent(true)}
      />
    </Answer>
  ) : (
    <Answer text="That buys about 5,176 MON right now." lookedUp="Looked up quote">
      <ProposalCard
        icon="trade"
        title="Swap 200 USDC for MON"
        note="Nothing moves until you confirm."
        button="Review the swap"
        newest
        onPress={nothing}
      />
    </Answer>
  )
}
