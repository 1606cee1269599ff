import type { AgentBackend } from '#agent/backend/agentBackend.ts'
import { cloudBackend } from '#agent/backend/cloud/cloudBackend.ts'
import { CLOUD_PROVIDERS, cloudModelFor } from '#agent/backend/cloud/cloudProviders.ts'
import { localBackend } from '#agent/backend/local/localBackend.ts'
import { resolveLocalModel, visibleLocalModels } from '#agent/backend/local/localModels.ts'
import { isModelLoadable } from '#agent/backend/local/modelPins.ts'
import type { AgentSettings } from '#app/settings/defaultSettings.ts'

export interface CloudChoice {
  readonly kind: 'cloud'
  readonly providerId: string
  readonly model: string
  readonly key: string
}

export type AgentModelChoice = CloudChoice | { readonly kind: 'local'; readonly model: string }

export interface ReadyModel {
  readonly choice: AgentModelChoice
  readonly backend: AgentBackend
  readonly greeting?: string | undefined
}

export function storedCloudChoice({ cloudProviderId, cloudModel, cloudKey }: AgentSettings): CloudChoice {
  const providerId = cloudProviderId || CLOUD_PROVIDERS[0].id
  // Without its provider a stored model may be another provider's.
  const model = cloudModelFor(providerId, cloudProviderId && cloudModel)
  return { kind: 'cloud', providerId, model, key: cloudKey }
}

export function storedChoice(agent: AgentSettings): AgentModelChoice {
  if (agent.cloudProviderId && agent.cloudKey) return storedCloudChoice(agent)
  const wanted = resolveLocalModel(agent.localModel)
  const model = [wanted, ...visibleLocalModels().map(({ id }) => id)].find(isModelLoadable)
  // A public build may have none for the device.
  return model ? { kind: 'local', model } : storedCloudChoice(agent)
}

/** Choosing a local model forgets the cloud key. */
export function settingsOf(choice: AgentModelChoice): Partial<AgentSettings> {
  return choice.kind === 'local'
    ? { localModel: choice.model, cloudProviderId: '', cloudKey: '' }
    : { cloudProviderId: choice.providerId, cloudModel: choice.model, cloudKey: choice.key }
}

export function backendOf(choice: AgentModelChoice): AgentBackend {
  if (choice.kind === 'local') return localBackend(choice.model)
  return cloudBackend({ providerId: choice.providerId, model: choice.model, apiKey: choice.key })
}
