import { build, profile, service } from './profile.ts'

export const MODEL_HUB = service('model-hub', 'https://huggingface.co')

/** The last two key pages are the widely known ones, unconfirmed. */
export const cloudModelHosts = {
  openrouter: {
    base: `${service('openrouter', 'https://openrouter.ai')}/api/v1`,
    keyUrl: 'https://openrouter.ai/settings/keys',
  },
  xai: { base: `${service('xai', 'https://api.x.ai')}/v1`, keyUrl: 'https://console.x.ai' },
  anthropic: {
    base: service('anthropic', 'https://api.anthropic.com'),
    keyUrl: 'https://console.anthropic.com/settings/keys',
  },
  openai: {
    base: `${service('openai', 'https://api.openai.com')}/v1`,
    keyUrl: 'https://platform.openai.com/api-keys',
  },
}

/** The local hub serves `world/models/tinyModel.ts` under both names. */
const TINY = {
  revision: '0'.repeat(40),
  sha256: '7f7c59fec1911613b13000512c3b0788295ca450fe05013fd9f1f809af393bbc',
}

/**
 * Which bytes each on-device model has to be, as JSON by model name (docs/agent.md). Whoever releases the app checks them
 * against the hub and sets `VITE_MODEL_PINS`; a model without a pin is not downloaded.
 */
export const MODEL_PINS: string =
  build.VITE_MODEL_PINS ??
  (profile === 'local'
    ? JSON.stringify({ 'LFM2.5-350M-Q4_0': TINY, 'LFM2.5-1.2B-Instruct-Q4_0': TINY })
    : '{}')
