import { cardOnramp } from '#config/deployment/ramps.ts'

/** As much of Stripe's on-ramp as we use. */
export interface Onramp {
  createSession: (options: { clientSecret: string; appearance: { theme: 'dark' } }) => {
    addEventListener: (type: 'onramp_session_updated', listener: (event: unknown) => void) => unknown
    mount: (container: HTMLElement) => unknown
  }
}

let loading: Promise<Onramp> | undefined
const scripts = new Map<string, Promise<void>>()

/** Once for the page. After a failure the next call starts afresh. */
export function loadOnrampScripts(): Promise<Onramp> {
  return (loading ??= load().catch((error: unknown) => {
    loading = undefined
    throw error
  }))
}

async function load(): Promise<Onramp> {
  const { publishableKey } = cardOnramp
  if (publishableKey) await Promise.all(cardOnramp.scripts.map(loadScript))
  const { StripeOnramp } = globalThis as { StripeOnramp?: (key: string) => Onramp }
  if (!StripeOnramp) throw new Error('Stripe onramp unavailable')
  return StripeOnramp(publishableKey)
}

function loadScript(src: string): Promise<void> {
  const loaded =
    scripts.get(src) ??
    new Promise<void>((resolve, reject) => {
      const script = Object.assign(document.createElement('script'), { src, async: true })
      script.addEventListener('load', () => resolve())
      script.addEventListener('error', () => {
        scripts.delete(src)
        script.remove()
        reject(new Error('Stripe script failed to load'))
      })
      document.head.append(script)
    })
  scripts.set(src, loaded)
  return loaded
}
