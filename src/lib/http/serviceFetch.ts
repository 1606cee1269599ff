import { isLeftOut } from './leaveOut.ts'

/**
 * Who is asked. `route`: a provider of a trade that the person is making. `market`, `explorer` and `image` only add to
 * the picture.
 */
export type Service = 'node' | 'backend' | 'route' | 'model' | 'market' | 'explorer' | 'image'

export type Fetch = typeof fetch

let silent: ReadonlySet<Service> = new Set()

/** From now on only these services are asked nothing. Privacy mode is switched here. */
export function silenceServices(...services: readonly Service[]): void {
  silent = new Set(services)
}

/** For what the page loads by address, as an image. */
export function isSilent(service: Service): boolean {
  return silent.has(service)
}

/** Nothing left the device. */
export class SilentServiceError extends Error {
  override readonly name = 'SilentServiceError'

  constructor(service: Service) {
    super(`Privacy mode asks no ${service} service.`)
  }
}

/**
 * The way to every outside service: `serviceFetch.node`. A client takes it as an argument, so that tests hand in
 * theirs.
 */
export const serviceFetch: Readonly<Record<Service, Fetch>> = {
  node: fetchOf('node'),
  backend: fetchOf('backend'),
  route: fetchOf('route'),
  model: fetchOf('model'),
  market: fetchOf('market'),
  explorer: fetchOf('explorer'),
  image: fetchOf('image'),
}

function fetchOf(service: Service): Fetch {
  return async (input, init) => {
    if (isSilent(service)) throw new SilentServiceError(service)
    if (isLeftOut(input instanceof Request ? input.url : String(input)))
      return new Response('', { status: 404 })
    // Addresses and balances don't belong in the browser's cache, where they would lie in clear text.
    return fetch(input, service === 'image' ? init : { cache: 'no-store', ...init })
  }
}
