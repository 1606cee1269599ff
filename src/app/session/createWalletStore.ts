import { create } from 'zustand'

import type { createSettingsStore } from '#app/settings/settings.ts'
import { storageKeys } from '#config/storageKeys.ts'
import { clearPasskeyData, keepPasskeyRecordsOf } from '#keyring/client/passkeys/passkeyRecords.ts'
import { VAULT_AUTH_MESSAGE, VAULT_LOCK, type VaultBlob } from '#keyring/core/vaultRecord.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls, KeyringState, VaultChange } from '#keyring/protocol.ts'
import { isRecord } from '#lib/isRecord.ts'
import { hasDurableStorage, kvStore, requestDurableStorage } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { createAutoLock } from './autoLock.ts'
import { eraseDevice } from './eraseDevice.ts'
import type * as keptUnlock from './keptUnlock.ts'
import { type Lifecycle, type LifecycleMessage, openLifecycle } from './lifecycle.ts'
import type { SessionHooks } from './sessionHooks.ts'
import { sessionT } from './texts.ts'
import type { WalletState, WalletStore } from './WalletState.ts'

const VAULT = storageKeys.app.vault
const FAILED_UNLOCKS = storageKeys.app.failedUnlocks

/** How long an unlock waits for what the wallet had, and a lock for what wants to be saved first. */
const RESTORE_MS = 1200
const FAREWELL_MS = 2000
/** A worker that doesn't answer must not keep a wallet from being removed. */
const WIPE_PATIENCE_MS = 10_000
const EXTEND_EVERY_MS = 30_000

export interface WalletParts {
  keyring: KeyringCalls
  settings: ReturnType<typeof createSettingsStore>
  hooks: SessionHooks
  /** The password that survives a reload of this tab. */
  kept: Pick<
    typeof keptUnlock,
    'saveKeptUnlock' | 'readKeptUnlock' | 'keptUnlockExpiry' | 'extendKeptUnlock' | 'clearKeptUnlock'
  >
  clearSignoff: () => void
  isWatching: () => boolean
}

export function createWalletStore(parts: WalletParts) {
  const { keyring, settings, hooks, kept } = parts
  /** Raised at once by whatever closes the wallet. Work that waited compares it, and then shows nothing. */
  let generation = 0
  let last: Promise<unknown> = Promise.resolve()
  let lifecycle: Lifecycle | undefined
  let stopListening: (() => void) | undefined
  let extendedAt = 0

  const timeout = () => Math.max(1, settings.getState().autoLockMinutes) * 60_000
  const autoLock = createAutoLock({
    timeout,
    lock: () =>
      void useWalletStore
        .getState()
        .lock()
        .catch(() => undefined),
    keptUntil: kept.keptUnlockExpiry,
    isWatching: parts.isWatching,
  })

  /** One thing at a time opens, changes or closes the wallet. `isCurrent` turns false when it was closed meanwhile. */
  function inTurn<T>(work: (isCurrent: () => boolean) => Promise<T>, patienceMs?: number): Promise<T> {
    const born = generation
    const before = patienceMs === undefined ? last : withTimeout(last, patienceMs)
    const mine = before.then(() => work(() => born === generation))
    last = mine.catch(() => undefined)
    return mine
  }

  /** The same, and a failure also stands in `error`. */
  function told<T>(work: (isCurrent: () => boolean) => Promise<T>): Promise<T> {
    return inTurn(async (isCurrent) => {
      try {
        return await work(isCurrent)
      } catch (error) {
        if (isCurrent()) useWalletStore.setState({ error: sentenceOf(error) })
        throw error
      }
    })
  }

  function show({ status, accounts }: KeyringState, rest: Partial<WalletState> = {}): void {
    const { activeAccountId, activeAccountIndex } = settings.getState()
    useWalletStore.setState({ status, ...select(accounts, activeAccountId, activeAccountIndex), ...rest })
  }

  /** From here on no late answer shows the wallet, and nothing on this device opens it without its password. */
  function close(): void {
    generation += 1
    autoLock.cancel()
    parts.clearSignoff()
    void kept.clearKeptUnlock()
  }

  /** The worker has opened the vault. The screens follow when the wallet's data is back. */
  async function opened(state: KeyringState, password: string, isCurrent: () => boolean): Promise<void> {
    if (!isCurrent()) return
    autoLock.arm()
    await kept.saveKeptUnlock(password, timeout())
    await hooks.unlock.run(RESTORE_MS)
    if (isCurrent()) show(state, { error: null, failedUnlocks: 0 })
  }

  async function created(change: VaultChange, password: string, isCurrent: () => boolean): Promise<void> {
    await keepPasskeyRecordsOf(password).catch(() => undefined)
    void requestDurableStorage().then((durableStorage) => useWalletStore.setState({ durableStorage }))
    await opened(change.state, password, isCurrent)
  }

  /** The worker changes and saves the vault. `pick` says which account is selected afterwards. */
  async function change(
    isCurrent: () => boolean,
    ask: () => Promise<VaultChange>,
    pick: (accounts: readonly WalletAccount[]) => WalletAccount | undefined,
  ): Promise<void> {
    let state: KeyringState
    try {
      state = (await ask()).state
    } catch (error) {
      await followWorker(isCurrent)
      throw error
    }
    if (!isCurrent()) return
    const account = pick(state.accounts)
    show(state, { error: null, ...select(state.accounts, account?.id, 0) })
    // The vault is changed already: a selection that can't be stored is no failure of that.
    if (account) await remember(account).catch(() => undefined)
  }

  /** The worker locks by itself when the stored vault is no longer the one that it opened. */
  async function followWorker(isCurrent: () => boolean): Promise<void> {
    const state = await keyring.state().catch(() => undefined)
    if (!state || state.status === 'unlocked' || !isCurrent()) return
    close()
    show(state)
  }

  const remember = ({ id, index }: WalletAccount) =>
    settings.getState().update({ activeAccountId: id, activeAccountIndex: index })

  async function countFailure(error: unknown): Promise<void> {
    const before = useWalletStore.getState().failedUnlocks
    // Where the count can't be stored, this visit still counts.
    const failedUnlocks = await kvStore
      .update(FAILED_UNLOCKS, (stored) => countOf(stored) + 1)
      .catch(() => before + 1)
    if (failedUnlocks >= (await wipeThreshold())) {
      close()
      useWalletStore.setState({ error: (await erase()) ?? sessionT('wallet.wiped') })
      return
    }
    useWalletStore.setState({ failedUnlocks })
    throw error
  }

  /** In its turn. Answers with a sentence about what could not be removed. */
  async function erase(): Promise<string | undefined> {
    const born = generation
    await hooks.wipe.run(FAREWELL_MS)
    await hooks.lock.run(FAREWELL_MS)
    await withTimeout(keyring.lock(), FAREWELL_MS)
    const left = await eraseDevice({
      vaultIsGone: () => lifecycle?.post('wipe'),
      forgetSettings: settings.getState().forget,
    })
    await kept.clearKeptUnlock()
    if (left !== 'vault') await withTimeout(keyring.init(null), FAREWELL_MS)
    if (born === generation) show(left === 'vault' ? LOCKED : NO_WALLET, { error: null, failedUnlocks: 0 })
    return left && sessionT(left === 'vault' ? 'wallet.vaultLeft' : 'wallet.recordsLeft')
  }

  async function resetAfterRemoteWipe(): Promise<void> {
    close()
    show(NO_WALLET, { booted: true, error: null, failedUnlocks: 0 })
    void settings.getState().forget()
    await inTurn(async (isCurrent) => {
      await hooks.wipe.run(FAREWELL_MS)
      await hooks.lock.run(FAREWELL_MS)
      await keyring.lock().catch(() => undefined)
      await kept.clearKeptUnlock()
      // Somebody may have made a new wallet in another tab by now.
      const state = await keyring.init(await storedVault())
      if (isCurrent()) show(state)
    })
  }

  function hear(t: LifecycleMessage['t']): void {
    if (t === 'wipe') void resetAfterRemoteWipe().catch(() => undefined)
    if (t === 'privacy')
      void settings
        .getState()
        .load()
        .catch(() => undefined)
  }

  /** A page that comes back after a long time locks at once: timers rest while it is hidden. */
  function lockAfterLongHide(): () => void {
    let hiddenAt = 0
    const look = () => {
      if (document.visibilityState === 'hidden') hiddenAt = Date.now()
      else if (hiddenAt > 0) {
        const away = Date.now() - hiddenAt
        hiddenAt = 0
        const { status, lock } = useWalletStore.getState()
        if (status === 'unlocked' && away >= timeout()) void lock().catch(() => undefined)
      }
    }
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }

  function listen(): void {
    if (lifecycle) return
    const channel = openLifecycle(hear)
    lifecycle = channel
    const unwatch = settings.subscribe((now, before) => {
      if (!before.loaded || before.privacyMode || !now.privacyMode) return
      void hooks.privacy.run(FAREWELL_MS)
      // A tab that has privacy mode on already does nothing with it, so this ends.
      channel.post('privacy')
    })
    const unhide = typeof document === 'undefined' ? undefined : lockAfterLongHide()
    stopListening = () => {
      channel.close()
      unwatch()
      unhide?.()
    }
  }

  const useWalletStore = create<WalletStore>()((set, get) => ({
    booted: false,
    durableStorage: true,
    status: 'uninitialized',
    accounts: [],
    account: null,
    activeIndex: 0,
    error: null,
    failedUnlocks: 0,

    boot: ({ extendSession = true } = {}) => {
      // Before the vault is read, so that no wipe in between goes unheard.
      listen()
      return told(async (isCurrent) => {
        if (!settings.getState().loaded)
          await settings
            .getState()
            .load()
            .catch(() => undefined)
        let state = await keyring.init(await storedVault())
        const session = state.status === 'locked' ? await kept.readKeptUnlock() : null
        if (session) {
          try {
            state = await keyring.unlock(session.password)
            if (isCurrent()) {
              if (extendSession) {
                autoLock.arm()
                await kept.saveKeptUnlock(session.password, timeout())
              } else autoLock.armUntil(session.expiresAt)
              await hooks.unlock.run(RESTORE_MS)
            }
          } catch {
            await kept.clearKeptUnlock()
          }
        }
        const durableStorage = await hasDurableStorage()
        const failedUnlocks = countOf(await kvStore.get(FAILED_UNLOCKS).catch(() => 0))
        if (isCurrent()) show(state, { booted: true, durableStorage, failedUnlocks, error: null })
      })
    },

    refreshAccounts: () =>
      inTurn(async (isCurrent) => {
        const state = await keyring.state()
        if (isCurrent()) show(state)
      }),

    addAccount: (walletId) =>
      inTurn((isCurrent) =>
        change(
          isCurrent,
          () => keyring.addAccount(walletId),
          (accounts) => {
            const wallet = accounts.find((one) => one.walletId === walletId) ?? accounts[0]
            return accounts.findLast((one) => one.walletId === wallet?.walletId)
          },
        ),
      ),

    addWallet: (phrase) =>
      told((isCurrent) =>
        change(
          isCurrent,
          () => keyring.addWallet(phrase),
          (accounts) => accounts.findLast(({ kind }) => kind === 'hd'),
        ),
      ),

    importPrivateKey: (key) =>
      told((isCurrent) =>
        change(
          isCurrent,
          () => keyring.importPrivateKey(key),
          (accounts) => accounts.at(-1),
        ),
      ),

    removeAccount: (id) =>
      inTurn(async (isCurrent) => {
        const { accounts: before, account: selected, activeIndex } = get()
        const gone = before.find((account) => account.id === id)
        await change(
          isCurrent,
          () => keyring.removeAccount(id),
          (accounts) => select(accounts, selected?.id, activeIndex).account ?? undefined,
        )
        if (gone) await hooks.accountRemoved.run(FAREWELL_MS, gone)
      }),

    setActiveAccount: async (id) => {
      const { accounts } = get()
      const account = accounts.find((one) => one.id === id)
      if (!account) return
      set(select(accounts, id, 0))
      await remember(account)
    },

    startCreate: (words) => inTurn(() => keyring.startCreate(words)),
    stageImport: (phrase) =>
      told(async () => {
        await keyring.stageImport(phrase)
        set({ error: null })
      }),

    finishCreate: (password) =>
      told(async (isCurrent) => created(await keyring.finishCreate(password), password, isCurrent)),

    restorePasskeyBackup: (backup, key, associatedData, password) =>
      told(async (isCurrent) => {
        const change = await keyring.restorePortable(backup, key, associatedData, password)
        await created(change, password, isCurrent)
      }),

    unlock: (password) =>
      told(async (isCurrent) => {
        if (!isCurrent()) return
        let state: KeyringState
        try {
          state = await keyring.unlock(password)
        } catch (error) {
          if (!isCurrent()) return
          if (sentenceOf(error) === VAULT_AUTH_MESSAGE) await countFailure(error)
          throw error
        }
        if (isCurrent()) await kvStore.del(FAILED_UNLOCKS).catch(() => undefined)
        await opened(state, password, isCurrent)
      }),

    lock: () => {
      close()
      if (get().status === 'unlocked') show(LOCKED)
      return inTurn(async (isCurrent) => {
        await hooks.lock.run(FAREWELL_MS)
        // Once more: an unlock that was still at work may have kept its password.
        await kept.clearKeptUnlock()
        lifecycle?.post('lock')
        const state = await keyring.lock()
        if (isCurrent()) show(state)
      })
    },

    clearError: () => set({ error: null }),

    exportVaultBlob: storedVault,

    restoreVault: (vault) =>
      inTurn(async (isCurrent) => {
        if (!isVault(vault)) throw new Error('Not a ZELVAR vault backup')
        await withLock(VAULT_LOCK, async () => {
          if (await storedVault()) throw new Error('A wallet already exists on this device')
          await kvStore.add(VAULT, vault)
        })
        await clearPasskeyData()
        void requestDurableStorage().then((durableStorage) => set({ durableStorage }))
        const state = await keyring.init(vault)
        if (isCurrent()) show(state, { error: null })
      }),

    revealMnemonic: (password, walletId) => keyring.revealMnemonic(password, walletId),

    wipe: async () => {
      close()
      const left = await inTurn(erase, WIPE_PATIENCE_MS)
      if (left === undefined) return
      set({ error: left })
      throw new Error(left)
    },
  }))

  return {
    useWalletStore,

    /** Ends what the first boot started. */
    close: (): void => {
      autoLock.cancel()
      stopListening?.()
    },

    /** To be told of every press and key: the wallet stays open while somebody uses it. */
    noteActivity: (): void => {
      if (useWalletStore.getState().status !== 'unlocked') return
      autoLock.arm()
      if (Date.now() - extendedAt <= EXTEND_EVERY_MS) return
      extendedAt = Date.now()
      void kept.extendKeptUnlock(timeout())
    },
  }
}

const LOCKED: KeyringState = { status: 'locked', accounts: [] }
const NO_WALLET: KeyringState = { status: 'uninitialized', accounts: [] }

/** An account keeps its id when its place shifts. The place decides only where the id is gone. */
function select(accounts: readonly WalletAccount[], id: string | undefined, index: number) {
  const named = accounts.findIndex((account) => account.id === id)
  const activeIndex = named >= 0 ? named : Math.max(0, Math.min(index, accounts.length - 1))
  return { accounts, activeIndex, account: accounts[activeIndex] ?? null }
}

async function storedVault(): Promise<VaultBlob | null> {
  return ((await kvStore.get(VAULT)) ?? null) as VaultBlob | null
}

function isVault(value: unknown): value is VaultBlob {
  return isRecord(value) && value['v'] === 1 && ['kdf', 'nonce', 'ct'].every((field) => value[field])
}

/** Read from the record itself: a tab may not have loaded the settings that another one changed. */
async function wipeThreshold(): Promise<number> {
  const record = await kvStore.get(storageKeys.app.settings).catch(() => undefined)
  const limit = countOf(isRecord(record) ? record['panicAfterFails'] : 0)
  return limit > 0 ? limit : Infinity
}

const countOf = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0

const sentenceOf = (error: unknown): string => (error instanceof Error ? error.message : String(error))
