/*
 * Maps the name of a board to the component that draws it. The gallery's page looks up the name
 * from its address here, and makes its table of links from the keys. The imports matter to the
 * test as well: it follows them from main.tsx, and a part of the kit counts as shown once one of
 * these boards leads to it.
 */
import type { ComponentType } from 'react'

import { ComingPanel } from '#app/ui/ComingPanel.tsx'

import { Agent } from './Agent.tsx'
import { Book } from './Book.tsx'
import { Coin } from './Coin.tsx'
import { Coins } from './Coins.tsx'
import { Controls } from './Controls.tsx'
import { Curves } from './Curves.tsx'
import { Details } from './Details.tsx'
import { Flow } from './Flow.tsx'
import { Form } from './Form.tsx'
import { Gate } from './Gate.tsx'
import { Holdings } from './Holdings.tsx'
import { Home } from './Home.tsx'
import { Hub } from './Hub.tsx'
import { Journey } from './Journey.tsx'
import { Job } from './Job.tsx'
import { Library } from './Library.tsx'
import { Market } from './Market.tsx'
import { Messages } from './Messages.tsx'
import { Positions } from './Positions.tsx'
import { Posts } from './Posts.tsx'
import { Quote } from './Quote.tsx'
import { Lock } from './Lock.tsx'
import { Receive } from './Receive.tsx'
import { Secrets } from './Secrets.tsx'
import { Settings } from './Settings.tsx'
import { Stopped } from './Stopped.tsx'
import { Welcome } from './Welcome.tsx'

/**
 * A key is both the value of ?show and the text of a link, and the order here is the order of the
 * columns.
 */
export const boards: Readonly<Record<string, ComponentType>> = {
  controls: Controls,
  holdings: Holdings,
  coins: Coins,
  details: Details,
  flow: Flow,
  welcome: Welcome,
  lock: Lock,
  secrets: Secrets,
  home: Home,
  hub: Hub,
  coin: Coin,
  receive: Receive,
  form: Form,
  journey: Journey,
  job: Job,
  stopped: Stopped,
  quote: Quote,
  market: Market,
  book: Book,
  positions: Positions,
  curves: Curves,
  gate: Gate,
  agent: Agent,
  messages: Messages,
  posts: Posts,
  // A board is drawn without props, so this panel needs a wrapper that gives it an onClose.
  coming: () => <ComingPanel onClose={() => undefined} />,
  library: Library,
  settings: Settings,
}
