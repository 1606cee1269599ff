import { expect, test } from 'vitest'

import { notificationFor, openAt, readPush, safePath } from './pushes.ts'

const ORIGIN = 'https://zelvar.test'

test.each([
  ['/?view=orders&id=3#top', '/?view=orders&id=3#top'],
  [`${ORIGIN}/verify?id=1`, '/verify?id=1'],
  ['https://other.test/steal', '/'],
  ['//other.test/steal', '/'],
  ['/.//other.test/steal', '/'],
  [`${ORIGIN}//other.test/steal`, '/'],
  ['https://zelvar.test.other.test/', '/'],
  ['javascript:alert(1)', '/'],
  ['http://[', '/'],
  ['', '/'],
  [undefined, '/'],
])('a notification that leads to %s opens %s', (link, path) => {
  expect(safePath(link, ORIGIN)).toBe(path)
})

test('each watch has one notification, and a push that can’t be read still shows one', () => {
  const [title, options] = notificationFor({ title: 'MON above $3', url: '/?view=orders', watchId: 'w7' })
  expect({ title, ...options }).toMatchObject({
    title: 'MON above $3',
    tag: 'zelvar-watch-w7',
    data: { url: '/?view=orders' },
  })
  const unreadable = {
    json: () => {
      throw new SyntaxError()
    },
  }
  // No data, data whose `json` throws, and JSON that isn't an object all end as an empty push, so
  // the defaults appear.
  for (const data of [null, unreadable, { json: () => 'text' }])
    expect(notificationFor(readPush(data))).toMatchObject(['ZELVAR', { body: '', tag: 'zelvar' }])
})

test('a press shows the first window there is, also one that can’t be led on, else a new one', async () => {
  const done: string[] = []
  const page = (name: string) => ({
    navigate: (path: string) => {
      done.push(`${name} to ${path}`)
      // Every navigation is refused, which shows that `openAt` still brings the window to the
      // front.
      return Promise.reject(new Error('refused'))
    },
    focus: () => Promise.resolve(done.push(`${name} in front`)),
  })
  const clients = (windows: object[]) =>
    ({
      matchAll: () => Promise.resolve(windows),
      openWindow: (path: string) => Promise.resolve(done.push(`new at ${path}`)),
    }) as unknown as Clients
  await openAt('/a', clients([page('one'), page('two')]))
  await openAt('/', clients([page('two')]))
  await openAt('/b', clients([]))
  // `/a` touches only the first of two windows, `/` brings one forward without loading it anew,
  // and `/b` finds none and opens one.
  expect(done).toEqual(['one to /a', 'one in front', 'two in front', 'new at /b'])
})
