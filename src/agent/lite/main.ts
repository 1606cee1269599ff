// The agent without the wallet, so that a phone's memory holds little besides the model. It has no keys.

import { localBackend } from '#agent/backend/local/localBackend.ts'
import { DUSKEL } from '#agent/backend/local/localModels.ts'

import { button, card, element } from './element.ts'
import { AGENT_LITE_ROUTE, readAgentLiteContext } from './handOff.ts'
import { liteChat } from './liteChat.ts'
import { showPage } from './showPage.ts'

/**
 * A full page load. The proposal survives it because session storage belongs to the tab.
 */
const toWallet = () => location.assign('/')

function start(): void {
  // Undefined when there is no context, when it is over 30 minutes old or not whole. The page then
  // shows a single card and loads no model.
  const context = readAgentLiteContext()
  const name = element(
    'div',
    {},
    element('h1', { className: 'z-head' }, 'ZELVAR Agent'),
    element('p', { className: 'z-note' }, 'On this device · DUSKEL · nothing leaves your phone'),
  )
  const head = element('header', { className: 'z-bar' }, name, button('← Wallet', toWallet, 'z-chip'))
  const body = context
    ? liteChat(context, localBackend(DUSKEL), toWallet)
    : [card("Open the agent from the wallet's Agent tab, so it knows your holdings.")]
  showPage(element('div', { className: 'z-talk-page' }, head, ...body))
}

// '/agent-lite/' and '/agent-lite.html' count as the route too. From elsewhere replace() leads
// there without leaving the old address in the history.
if (location.pathname.replace(/\/+$|\.html$/, '') === AGENT_LITE_ROUTE) start()
else location.replace(AGENT_LITE_ROUTE)
