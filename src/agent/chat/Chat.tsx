/*
 * Draws the conversation with the agent: a header naming the model, the messages, the agent's
 * settings below them and the field for the next question. useConversation holds the messages and
 * the running state; a sent question goes in there, and its answer comes back as text with perhaps
 * a proposed action. Each action becomes a card, and pressing it hands the action to
 * proposeFromAgent along with the data for a receipt. A message is addressed by its index
 * throughout, for drawing, spending and finding the question behind it.
 */
import { useState } from 'react'

import type { AgentTabProps } from '#agent/AgentTab.tsx'
import type { ReadyModel } from '#agent/picker/modelChoice.ts'
import { enabledAgentTools } from '#agent/prompt/permissions.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Moon } from '#app/ui/Moon.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Answer } from '#app/ui/talk/Answer.tsx'
import { Bubble } from '#app/ui/talk/Bubble.tsx'
import { Conversation } from '#app/ui/talk/Conversation.tsx'
import { MessageComposer } from '#app/ui/talk/MessageComposer.tsx'
import { TalkPage } from '#app/ui/talk/TalkPage.tsx'
import { Title } from '#app/ui/Title.tsx'
import type { AgentAction } from '#core/agent/agentAction.ts'

import { AgentPowers } from './AgentPowers.tsx'
import { AgentProposal } from './AgentProposal.tsx'
import { type AgentChatMessage, type Briefing, receiptMetaOf } from './conversation.ts'
import { proposalSentence } from './proposalSentence.ts'
import { StrangeAddresses } from './StrangeAddresses.tsx'
import { useChatT } from './texts.ts'
import { useConversation } from './useConversation.ts'
import { useReadAloud } from './useReadAloud.ts'

/**
 * Kept as literals so that each chip forms a checked text key.
 */
const SUGGESTION_CHIPS = [
  'moved',
  'trending',
  'quoteSol',
  'safe',
  'positions',
  'quoteBtc',
  'trailing',
  'btcAddress',
] as const

interface ChatProps extends AgentTabProps {
  model: ReadyModel
  briefing: Briefing
  onChangeModel: () => void
  onOpenReceipts: (() => void) | undefined
}

export function Chat({ model, briefing, account, dictation, proposeFromAgent, ...host }: ChatProps) {
  const t = useChatT()
  const agent = useSettingsStore((settings) => settings.agent)
  const modes = useSlot('unattendedModes') ?? []
  const { messages, running, send, stop, spend } = useConversation(model, briefing)
  const [draft, setDraft] = useState('')
  // While an answer is running the hook gets an empty text, so half a reply is never offered for
  // reading aloud.
  useReadAloud(running ? '' : spokenText(messages.at(-1)), host.speakReplies ?? false)
  const { permissions } = briefing
  const isLocal = model.choice.kind === 'local'
  // A label without the separator leaves modelId undefined, and the header then shows the provider
  // alone.
  const [provider, modelId] = model.backend.label.split(' · ')
  // Just the user's own messages. They serve as earlier inputs in the composer and as the
  // addresses the user is known to have typed, so a model's text must not get in.
  const typed = messages.flatMap(({ role, text }) => (role === 'user' ? [text] : []))

  const card = (action: AgentAction, spent: boolean, at: number) => {
    // Worked out on each render from the current settings, so changing a setting also changes the
    // cards already on screen.
    const unattended = modes.some((mode) => mode.applies(action, agent, account))
    // An unattended card is marked spent before it is handed over, which keeps it from running
    // twice. One for review isn't marked and can be opened again. The receipt's prompt is the last
    // user message before this index, not the newest in the conversation.
    const press = () => {
      if (unattended) spend(at)
      const { kind: provider, model: id } = model.choice
      proposeFromAgent(action, receiptMetaOf({ provider, model: id }, permissions, messages, at))
    }
    return (
      <AgentProposal
        action={action}
        unattended={unattended}
        spent={spent}
        switchedOff={!enabledAgentTools(permissions).some((name) => name === action.tool)}
        newest={at === messages.findLastIndex((message) => message.action)}
        onPress={press}
      />
    )
  }
  const draw = ({ role, text, action, used = [], spent = false }: AgentChatMessage, at: number) => {
    if (role === 'user')
      return (
        <Bubble key={at} mine>
          {text}
        </Bubble>
      )
    // Only the last message can still be growing. Its addresses are checked once it is finished,
    // as a partly written one can't be judged.
    const streaming = running && at === messages.length - 1
    // A look-up that ran twice is named once, and without look-ups the empty string suppresses the
    // line.
    const tools = [...new Set(used)].join(' · ')
    return (
      <Answer
        key={at}
        text={streaming && !text ? t('tab.chat.thinking') : withBold(text)}
        streaming={streaming}
        lookedUp={tools && t('tab.chat.lookedUp', { tools })}
      >
        {!streaming && <StrangeAddresses text={text} typed={typed} />}
        {action && card(action, spent, at)}
      </Answer>
    )
  }

  return (
    <div className="agent-chat">
      <TalkPage>
        <header className="z-bar">
          <Notice icon={isLocal ? 'device' : 'globe'}>
            {provider} · {t(isLocal ? 'tab.chat.onDevice' : 'tab.chat.cloud')}
            {modelId && <span className="agent-model">{modelId}</span>}
          </Notice>
          <Button intent="ghost" onClick={host.onChangeModel}>
            {t('tab.chat.changeModel')}
          </Button>
        </header>
        <Conversation
          label={t('tab.chat.conversation')}
          messages={messages}
          empty={<Starters onPick={setDraft} onOpenReceipts={host.onOpenReceipts} />}
          after={<AgentPowers account={account} permissions={permissions} portfolio={host.portfolio} />}
        >
          {draw}
        </Conversation>
        <MessageComposer
          label={t('tab.chat.placeholder')}
          value={draft}
          onChange={setDraft}
          send={t('tab.chat.send')}
          onSend={(question) => {
            // The field is emptied at once and doesn't wait for the answer.
            setDraft('')
            void send(question)
          }}
          stop={running ? { label: t('tab.chat.stop'), onStop: stop } : undefined}
          beside={host.microphone}
          heard={dictation}
          earlier={typed}
          note={t(isLocal ? 'tab.chat.footLocal' : 'tab.chat.footCloud')}
        />
      </TalkPage>
    </div>
  )
}

/**
 * A picked question only fills the draft, so the user can still change it before sending.
 */
function Starters({
  onPick,
  onOpenReceipts,
}: Pick<ChatProps, 'onOpenReceipts'> & { onPick: (text: string) => void }) {
  const t = useChatT()
  return (
    <>
      <Moon phase="new" />
      <Title text={t('tab.chat.askLead')}>{t('tab.chat.askTitle')}</Title>
      <div className="z-chips">
        {SUGGESTION_CHIPS.map((chip) => t(`tab.chip.${chip}`)).map((question) => (
          <button key={question} className="z-chip" type="button" onClick={() => onPick(question)}>
            {question}
          </button>
        ))}
        {onOpenReceipts && (
          <Button intent="plain" icon="file" onClick={onOpenReceipts}>
            {t('tab.receipts')}
          </Button>
        )}
      </div>
    </>
  )
}

/**
 * A proposal is read out after the text: Sure. is followed by a blank line and the sentence on its
 * card. If the last message is the user's, there is nothing to say.
 */
function spokenText(message: AgentChatMessage | undefined): string {
  if (message?.role !== 'assistant') return ''
  return [message.text, message.action && proposalSentence(message.action)].filter(Boolean).join('\n\n')
}

/** The only markup of a model that is drawn: a link or a picture could carry what it knows elsewhere. */
const withBold = (text: string) =>
  text.split(/\*\*(.+?)\*\*/).map((part, at) => (at % 2 === 1 ? <b key={at}>{part}</b> : part))
