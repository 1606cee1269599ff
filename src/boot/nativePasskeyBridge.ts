// The web view of the Android app has no passkeys of its own: a plugin stands behind the browser's functions.

import { callPlugin, isAndroidApp } from '#app/session/platform/nativeShell.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { isRecord } from '#lib/isRecord.ts'

const PLUGIN = 'ZelvarPasskey'

let installed = false

/** True when this call has put the plugin in the place of the browser's own passkeys. */
export async function installNativePasskeyBridge(): Promise<boolean> {
  const container = (navigator as Partial<Navigator>).credentials
  if (installed || !isAndroidApp() || !container || !(await isAvailable())) return false
  const own = { create: container.create.bind(container), get: container.get.bind(container) }
  container.create = (options) =>
    options?.publicKey ? ceremony('create', creationRequest(options.publicKey)) : own.create(options)
  container.get = (options) =>
    options?.publicKey ? ceremony('get', assertionRequest(options.publicKey)) : own.get(options)
  const page = globalThis as { PublicKeyCredential?: unknown }
  page.PublicKeyCredential ??= class {
    static isUserVerifyingPlatformAuthenticatorAvailable = () => Promise.resolve(true)
  }
  installed = true
  return true
}

async function isAvailable(): Promise<boolean> {
  try {
    const answer = await callPlugin(PLUGIN, 'isAvailable')
    return isRecord(answer) && answer['available'] === true
  } catch {
    return false
  }
}

async function ceremony(method: 'create' | 'get', request: object): Promise<Credential> {
  try {
    const answer = await callPlugin(PLUGIN, method, { requestJson: JSON.stringify(request) })
    const text = isRecord(answer) ? answer['responseJson'] : undefined
    return passkeyFrom(JSON.parse(String(text)) as PluginPasskey, method)
  } catch (error) {
    const { code, message } = error as { code?: unknown; message?: string }
    throw new DOMException(message, code === 'NotAllowedError' ? 'NotAllowedError' : 'UnknownError')
  }
}

// ---- What is asked, as JSON ----

export function creationRequest(options: PublicKeyCredentialCreationOptions): object {
  const { rp, user, challenge, pubKeyCredParams, timeout, excludeCredentials } = options
  const { authenticatorSelection, attestation = 'none', extensions } = options
  return {
    rp,
    user: { id: text(user.id), name: user.name, displayName: user.displayName },
    challenge: text(challenge),
    pubKeyCredParams: pubKeyCredParams.map(({ type, alg }) => ({ type, alg })),
    timeout,
    excludeCredentials: excludeCredentials?.map(descriptor),
    authenticatorSelection,
    attestation,
    extensions: prfRequest(extensions),
  }
}

export function assertionRequest(options: PublicKeyCredentialRequestOptions): object {
  const { challenge, rpId, timeout, allowCredentials, userVerification = 'preferred', extensions } = options
  return {
    challenge: text(challenge),
    rpId,
    timeout,
    allowCredentials: allowCredentials?.map(descriptor),
    userVerification,
    extensions: prfRequest(extensions),
  }
}

const descriptor = ({ type, id, transports }: PublicKeyCredentialDescriptor) => ({
  type,
  id: text(id),
  transports,
})

function prfRequest({ prf }: AuthenticationExtensionsClientInputs = {}): object {
  if (!prf) return {}
  const { eval: salts, evalByCredential } = prf
  return {
    prf: {
      eval: salts && saltTexts(salts),
      evalByCredential:
        evalByCredential &&
        Object.fromEntries(Object.entries(evalByCredential).map(([id, one]) => [id, saltTexts(one)])),
    },
  }
}

const saltTexts = ({ first, second }: AuthenticationExtensionsPRFValues) => ({
  first: text(first),
  second: second && text(second),
})

function text(bytes: BufferSource): string {
  return bytesToBase64url(
    ArrayBuffer.isView(bytes)
      ? new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength)
      : new Uint8Array(bytes),
  )
}

// ---- What comes back ----

/** The plugin's answer: a credential whose bytes are base64url texts. */
interface PluginPasskey {
  id: string
  rawId?: string
  authenticatorAttachment?: string
  clientExtensionResults?: {
    prf?: { enabled?: boolean; results?: { first?: string; second?: string } }
  }
  response?: Partial<
    Record<
      'clientDataJSON' | 'attestationObject' | 'authenticatorData' | 'signature' | 'userHandle' | 'publicKey',
      string
    >
  > & { transports?: string[]; publicKeyAlgorithm?: number }
}

export function passkeyFrom(answer: PluginPasskey, method: 'create' | 'get'): Credential {
  const { id, rawId = id, authenticatorAttachment = 'platform', response = {} } = answer
  const prf = answer.clientExtensionResults?.prf
  const results = prf && {
    prf: {
      ...(prf.enabled !== undefined && { enabled: prf.enabled }),
      ...(prf.results && {
        results: {
          ...(prf.results.first !== undefined && { first: buffer(prf.results.first) }),
          ...(prf.results.second !== undefined && { second: buffer(prf.results.second) }),
        },
      }),
    },
  }
  const made = {
    clientDataJSON: buffer(response.clientDataJSON),
    attestationObject: buffer(response.attestationObject),
    getTransports: () => response.transports ?? [],
    getPublicKey: () => (response.publicKey === undefined ? null : buffer(response.publicKey)),
    getPublicKeyAlgorithm: () => response.publicKeyAlgorithm ?? -7,
    getAuthenticatorData: () => buffer(response.authenticatorData),
  }
  const asserted = {
    clientDataJSON: buffer(response.clientDataJSON),
    authenticatorData: buffer(response.authenticatorData),
    signature: buffer(response.signature),
    userHandle: response.userHandle === undefined ? null : buffer(response.userHandle),
  }
  return {
    id,
    rawId: buffer(rawId),
    type: 'public-key',
    authenticatorAttachment,
    response: method === 'create' ? made : asserted,
    getClientExtensionResults: () => results ?? {},
    toJSON: () => answer,
  } as Credential
}

const buffer = (encoded = ''): ArrayBuffer => base64urlToBytes(encoded).buffer as ArrayBuffer
