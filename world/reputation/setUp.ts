import { DAY } from '#world/clock.ts'
import type { Ground } from '#world/ground.ts'

/** The public phishing list, IANA's RDAP file and one registry, where a domain is five years old unless registered here. */
export function setUp({ service, clock }: Ground) {
  const list = {
    version: 2,
    tolerance: 1,
    fuzzylist: ['myetherwallet.com', 'metamask.io'],
    whitelist: ['metamesh.io', 'uniswop.io'],
    blacklist: ['drainer.example', 'uniswop.io'],
  }
  const registrations = new Map([['fresh.example', clock.now() - 2 * DAY]])

  service('phishing-list', ({ path }) => (path === '/src/config.json' ? Response.json(list) : undefined))
  service('rdap', ({ path, origin }) => {
    if (path === '/dns.json') {
      const services = [[['com', 'org', 'net', 'xyz', 'app', 'example'], [`${origin}/x/rdap/registry/`]]]
      return Response.json({ version: '1.0', description: 'RDAP bootstrap file', services })
    }
    const domain = /^\/registry\/domain\/([^/]+)$/.exec(path)?.[1]
    if (!domain) return undefined
    const event = (eventAction: string, atMs: number) => ({
      eventAction,
      eventDate: new Date(atMs).toISOString(),
    })
    const events = [
      event('expiration', clock.now() + 300 * DAY),
      event('registration', registrations.get(domain) ?? clock.now() - 1830 * DAY),
    ]
    const headers = { 'content-type': 'application/rdap+json' }
    return Response.json({ objectClassName: 'domain', ldhName: domain.toUpperCase(), events }, { headers })
  })

  return {
    blacklist: (host: string) => void list.blacklist.push(host),
    register: (domain: string, daysAgo: number) =>
      void registrations.set(domain, clock.now() - daysAgo * DAY),
  }
}
