/*
 * Holds the fixed table of cloud model services and settles which model id a request should use.
 * Each entry spreads its host settings from the deployment config, which supply the base and
 * keyUrl that the type demands. cloudModelFor goes through cloudProviderById and falls back along
 * the table's order, so moving an entry or a model to the front changes a default.
 */
import { cloudModelHosts } from '#config/deployment/models.ts'

export interface CloudModel {
  readonly id: string
  readonly label: string
}

export interface CloudProvider {
  readonly id: string
  readonly label: string
  readonly base: string
  readonly keyUrl: string
  /**
   * The tuple type demands at least one model, so models[0] needs no check in cloudModelFor.
   */
  readonly models: readonly [CloudModel, ...CloudModel[]]
  readonly note?: string
}

/** The first is the default. */
export const CLOUD_PROVIDERS: readonly [CloudProvider, ...CloudProvider[]] = [
  {
    id: 'openrouter',
    label: 'OpenRouter — Grok · Claude · GPT (one key)',
    ...cloudModelHosts.openrouter,
    models: [
      { id: 'anthropic/claude-sonnet-5', label: 'Claude Sonnet 5 — strong tool use, good value' },
      { id: 'anthropic/claude-fable-5.2', label: 'Claude Fable 5.2 — the most capable' },
      { id: 'x-ai/grok-4.6', label: 'Grok 4.6' },
      { id: 'openai/gpt-6-astra', label: 'GPT-6 Astra' },
      { id: 'google/gemini-3.8-flash', label: 'Gemini 3.8 Flash — fast and cheap' },
      { id: 'deepseek/deepseek-v4.1-flash', label: 'DeepSeek V4.1 Flash — cheapest' },
      { id: 'google/gemma-4-31b-it:free', label: 'Gemma 4 31B — free tier (rate-limited)' },
    ],
    note: 'Recommended: one key reaches Claude, Grok, GPT, Gemini and open models; works directly from the browser.',
  },
  {
    id: 'anthropic',
    label: 'Claude (Anthropic direct)',
    ...cloudModelHosts.anthropic,
    models: [
      { id: 'claude-opus-5-5', label: 'Claude Opus 5.5' },
      { id: 'claude-sonnet-5-5', label: 'Claude Sonnet 5.5 — faster, cheaper' },
      { id: 'claude-haiku-5-5', label: 'Claude Haiku 5.5 — fastest, cheapest' },
      { id: 'claude-fable-5-2', label: 'Claude Fable 5.2 — the most capable' },
    ],
    note: 'Your own Anthropic key, straight from this device to Anthropic.',
  },
  {
    id: 'xai',
    label: 'Grok (xAI direct)',
    ...cloudModelHosts.xai,
    models: [
      { id: 'grok-4.6', label: 'Grok 4.6' },
      { id: 'grok-4.20-reasoning', label: 'Grok 4.20 reasoning' },
    ],
    note: 'Your own xAI key, straight from this device to xAI.',
  },
  {
    id: 'openai',
    label: 'OpenAI',
    ...cloudModelHosts.openai,
    models: [
      { id: 'gpt-6-astra', label: 'GPT-6 Astra' },
      { id: 'gpt-4o-mini', label: 'GPT-4o mini' },
    ],
  },
]

/**
 * Compared as whole strings and for every provider alike: 'gpt-4o' is dropped, while 'gpt-4o-mini'
 * is kept.
 */
const RETIRED_CLOUD_MODELS = [
  'x-ai/grok-2-1212',
  'anthropic/claude-3.5-sonnet',
  'grok-2-latest',
  'gpt-4o',
  'qwen/qwen3.8-27b:free',
]

export const cloudProviderById = (id: string): CloudProvider | undefined =>
  CLOUD_PROVIDERS.find((provider) => provider.id === id)

/** The stored model, or the provider's first where there is none or it was retired. */
export function cloudModelFor(providerId: string, stored = ''): string {
  // A stored id is not checked against the provider's own models, so one picked from a longer,
  // fetched list survives.
  if (stored && !RETIRED_CLOUD_MODELS.includes(stored)) return stored
  // An unknown provider id ends at the first provider too: 'gone' with nothing stored gives
  // 'anthropic/claude-sonnet-5'.
  return (cloudProviderById(providerId) ?? CLOUD_PROVIDERS[0]).models[0].id
}
