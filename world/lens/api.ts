/*
 * Answers the wallet's GraphQL requests from the network's posts and the chain. `service` takes
 * the first field named in a query, runs the entry of that name in `operations` and wraps the
 * outcome as data or errors. Reads pass through `page`, `postOf` and `accountOf`; contract calls
 * are encoded and handed to `act`, which sends them or returns a transaction to sign. Who is
 * asking is looked up in the sessions by the request's headers, so `challenge` and `authenticate`
 * have to come before whatever needs an account.
 */
import { encodeFunctionData, toHex, type Address, type Hex } from 'viem'

import type { Clock } from '#world/clock.ts'
import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import type { Asked, Service } from '#world/service.ts'

import { FEED, GRAPH, numberOf, type LensNetwork, type Person, PEOPLE, type Said } from './network.ts'
import { createSessions } from './sessions.ts'

const PAGE = 10

export interface ApiOptions {
  clock: Clock
  network: LensNetwork
  /**
   * Called per request, so building the API doesn't wait for a chain.
   */
  engine: () => Promise<Engine>
  /** By the account's address: who acts for it. */
  managers: ReadonlyMap<Address, readonly { address: Address; canExecute: boolean }[]>
  owner: Address
  /** Lens itself sends what an account does, and pays for it. */
  paysForAll: () => boolean
}

type Answer = Record<string, unknown> | null
type Input = Record<string, unknown>

/** Lens's GraphQL API, as far as the wallet asks. Every field of a type is answered, whichever were named. */
export function lensApi({ clock, network, engine, managers, owner, paysForAll }: ApiOptions) {
  const sessions = createSessions(clock)
  // Holds "account post" pairs, so that a repeated like isn't counted twice.
  const liked = new Set<string>()

  // The cursor is an offset into the filtered list, written as text. With 23 matches, no cursor
  // gives the first ten and next "10"; cursor "20" gives the last three and next null, because 30
  // < 23 fails. `postOf` still gets the unfiltered list, since it counts comments that `isMeant`
  // may have left out.
  const page = async (
    isMeant: (post: Said) => boolean,
    cursor: unknown,
    asItem: (post: Answer) => Answer,
  ) => {
    const all = await network.all()
    const posts = all.filter(isMeant)
    const from = Number(cursor ?? 0)
    const items = posts.slice(from, from + PAGE).map((post) => asItem(postOf(post, all)))
    return { items, pageInfo: { next: from + PAGE < posts.length ? String(from + PAGE) : null } }
  }
  /** The account's call of one of Lens's contracts: ready to be signed by its manager, or done already. */
  const act = async ({ headers }: Asked, kind: string, target: Address, data: Hex): Promise<Answer> => {
    const session = sessions.of(headers)
    if (!session) throw new Error('UNAUTHENTICATED')
    const { manager, account } = session
    const { ask, write } = await engine()
    // Asked on each call, so the switch takes effect in the middle of a session. The answer then
    // carries a hash under the caller's `kind` instead of a request to sign.
    if (paysForAll())
      return {
        __typename: kind,
        hash: await write('lens/LensAccount', account, 'executeTransaction', [target, 0n, data]),
      }
    const call = {
      from: manager,
      to: account,
      data: encodeFunctionData({
        abi: contract('lens/LensAccount').abi,
        functionName: 'executeTransaction',
        args: [target, 0n, data],
      }),
    }
    // Estimated with the manager as sender, because that is the address the account's contract
    // will see as its caller.
    const gas = await ask<Hex>('eth_estimateGas', [call])
    const price = BigInt(await ask<Hex>('eth_gasPrice'))
    // An estimate of 100,001 gas becomes a limit of 150,002, and a gas price of 7 a maximum fee of
    // 14, which leaves room for changes before the manager signs. The fees are strings because
    // JSON can't carry a bigint.
    return {
      __typename: 'SelfFundedTransactionRequest',
      reason: 'NOT_SPONSORED',
      raw: {
        type: 2,
        ...call,
        nonce: Number(await ask<Hex>('eth_getTransactionCount', [manager, 'latest'])),
        gasLimit: Math.ceil(Number(gas) * 1.5),
        maxPriorityFeePerGas: '0',
        maxFeePerGas: String(price * 2n),
        value: '0',
        chainId: 232,
      },
    }
  }

  const follow = (asked: Asked, followed: Address, kind: 'follow' | 'unfollow') => {
    // The empty lists fill the remaining parameters: four for `follow`, two for `unfollow`. Their
    // number has to match the contract's ABI, or the encoding fails.
    const more = kind === 'follow' ? [[], [], [], []] : [[], []]
    const args = [sessions.of(asked.headers)?.account, followed, ...more]
    const data = encodeFunctionData({ abi: contract('lens/LensGraph').abi, functionName: kind, args })
    return act(asked, kind === 'follow' ? 'FollowResponse' : 'UnfollowResponse', GRAPH, data)
  }

  // The keys must equal the field names in the queries, as `service` looks them up by that name. A
  // handler gets the variable `r` and the request; what it throws becomes a GraphQL error.
  const operations: Record<string, (r: Input, asked: Asked) => unknown> = {
    // Both addresses are compared in lower case, so the spelling of `managedBy` doesn't matter.
    accountsAvailable: ({ managedBy }) => ({
      items: [...managers].flatMap(([account, all]) =>
        all
          .filter(({ address }) => address.toLowerCase() === String(managedBy).toLowerCase())
          .map(({ canExecute }) => ({
            __typename: 'AccountManaged',
            permissions: { canExecuteTransactions: canExecute },
            account: accountOf(account),
          })),
      ),
      pageInfo: { next: null },
    }),
    challenge: ({ accountManager }, { headers, origin }) => {
      const { app, account, manager } = accountManager as Record<'app' | 'account' | 'manager', Address>
      // An exact comparison: `account` must be spelled like the map's key and `manager` like its
      // entry.
      const isManager = managers.get(account)?.some(({ address }) => address === manager)
      if (!isManager) throw new Error('That address does not manage this account')
      // The site becomes part of the text to sign. The request's own origin stands in when there
      // is no Origin header.
      return sessions.challenge(new URL(headers.get('origin') ?? origin), app, account, manager)
    },
    authenticate: ({ id, signature }) => sessions.authenticate(String(id), signature as Hex),
    refresh: ({ refreshToken }) => sessions.refresh(String(refreshToken)),
    // Without a session the id is undefined and JSON drops it, so the answer is an empty object,
    // not an error.
    currentSession: (_, { headers }) => ({ authenticationId: sessions.of(headers)?.id }),
    revokeAuthentication: ({ authenticationId }) => sessions.end(String(authenticationId)),
    timeline: ({ cursor }, { headers }) => {
      if (!sessions.of(headers)) throw new Error('UNAUTHENTICATED')
      return page(
        ({ commentOn }) => !commentOn,
        cursor,
        (primary) => ({ id: primary?.['id'], primary }),
      )
    },
    postReferences: ({ referencedPost, cursor }) =>
      page(
        ({ commentOn }) => commentOn === referencedPost,
        cursor,
        (post) => ({ __typename: 'Post', ...post }),
      ),
    post: ({ contentUri, commentOn }, asked) => {
      const author = sessions.of(asked.headers)?.account
      // A reply to "world3" refers to 1003n. Zero marks a post that replies to nothing, and the
      // network reads it back that way.
      const replied = commentOn ? numberOf((commentOn as { post: string }).post) : 0n
      const post = {
        author,
        contentURI: contentUri,
        repostedId: 0n,
        quotedId: 0n,
        repliedId: replied,
        ruleChanges: [],
        extraData: [],
      }
      const data = encodeFunctionData({
        abi: contract('lens/LensFeed').abi,
        functionName: 'createPost',
        args: [post, [], [], [], []],
      })
      return act(asked, 'PostResponse', FEED, data)
    },
    follow: ({ account }, asked) => follow(asked, account as Address, 'follow'),
    unfollow: ({ account }, asked) => follow(asked, account as Address, 'unfollow'),
    addReaction: async ({ post }, { headers }) => {
      const session = sessions.of(headers)
      if (!session) throw new Error('UNAUTHENTICATED')
      const found = (await network.all()).find(({ id }) => id === post)
      const key = `${session.account} ${String(post)}`
      if (!found) return { __typename: 'AddReactionFailure', reason: 'There is no such post' }
      // This raises the count on the network's own object, so later pages show it too. The check
      // has to precede `add`, or a first like would pass for a repeated one.
      if (!liked.has(key)) found.likes++
      liked.add(key)
      return { __typename: 'AddReactionResponse', success: true }
    },
    transactionStatus: async ({ txHash }) => {
      const { ask } = await engine()
      // The receipt is null until the transaction is mined.
      const receipt = await ask<{ status: Hex } | null>('eth_getTransactionReceipt', [txHash])
      if (!receipt) return { __typename: 'PendingTransactionStatus' }
      if (receipt.status === toHex(1)) return { __typename: 'FinishedTransactionStatus' }
      return { __typename: 'FailedTransactionStatus', reason: 'The transaction was reverted' }
    },
  }

  const service: Service = async (asked) => {
    if (asked.method !== 'POST' || asked.path !== '/graphql') return undefined
    const { query, variables } = JSON.parse(asked.body) as { query: string; variables: { r?: Input } }
    // Takes the word after the first opening brace: `query Q($r: R!) { timeline(request: $r) {`
    // gives "timeline". That word is also the key of the data in the answer.
    const [, name = ''] = /\{\s*(\w+)/.exec(query) ?? []
    const operation = operations[name]
    if (!operation) return Response.json({ errors: [{ message: `Cannot query field "${name}"` }] })
    try {
      // Handlers such as `revokeAuthentication` return undefined, which JSON would leave out; null
      // keeps the field in the answer.
      return Response.json({ data: { [name]: (await operation(variables.r ?? {}, asked)) ?? null } })
    } catch (error) {
      // The HTTP status stays 200, so a client has to look at `errors` to notice a failure.
      return Response.json({ errors: [{ message: (error as Error).message }], data: null })
    }
  }

  function accountOf(address: Address): Answer {
    // An address outside `PEOPLE` still gets an account, with an empty name and a null username.
    const { handle, name }: Omit<Person, 'address'> = PEOPLE.find((one) => one.address === address) ?? {
      handle: null,
      name: '',
    }
    return {
      __typename: 'Account',
      address,
      owner,
      username: handle && { localName: handle, value: `lens/${handle}` },
      metadata: { name, picture: null },
    }
  }

  function postOf({ id, by, text, at, images, video, commentOn, likes }: Said, all: readonly Said[]): Answer {
    const pictures = images.map((item) => ({ __typename: 'MediaImage', item, type: 'PNG' }))
    // The first picture becomes the main image and the rest its attachments. A video takes
    // precedence over pictures, and a post with neither is text only.
    const [image, ...attachments] = pictures
    return {
      id,
      slug: id,
      timestamp: new Date(at).toISOString(),
      isDeleted: false,
      author: accountOf(by.address),
      commentOn: commentOn ? { id: commentOn } : null,
      stats: {
        comments: all.filter((one) => one.commentOn === id).length,
        reposts: 0,
        reactions: likes,
      },
      metadata: video
        ? {
            __typename: 'VideoMetadata',
            content: text,
            video: { item: 'https://api.grove.storage/waves', type: 'MP4' },
          }
        : image
          ? { __typename: 'ImageMetadata', content: text, image, attachments }
          : { __typename: 'TextOnlyMetadata', content: text },
    }
  }
  return { service, sessions }
}
