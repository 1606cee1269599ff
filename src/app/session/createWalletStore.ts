import { create } from 'zustand'

import { errorSentence, plainErrorSentence } from '#app/i18n/errorSentence.ts'
import type { createSettingsStore } from '#app/settings/settings.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import {
  clearPasskeyData,
  keepPasskeyRecordsOf,
  notePasskeyOf,
} from '#keyring/client/passkeys/passkeyRecords.ts'
import { VAULT_AUTH_MESSAGE, VAULT_LOCK, type VaultBlob } from '#keyring/core/vaultRecord.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { KeyringState, VaultChange } from '#keyring/protocol/vault.ts'
import { hasDurableStorage, requestDurableStorage } from '#lib/durableStorage.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'
import { withLock } from '#lib/withLock.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { createAutoLock } from './autoLock.ts'
import { endRecords, eraseDevice, replaceOnDevice } from './eraseDevice.ts'
import { countFailedUnlock, forgetFailedUnlocks } from './failedUnlocks.ts'
import type * as keptUnlock from './keptUnlock.ts'
import { type Lifecycle, openLifecycle } from './lifecycle.ts'
import { notePhraseOrigin, type PhraseOrigin } from './phraseOrigin.ts'
import { resealKovraDeviceKey } from './platform/kovraDeviceKey.ts'
import { selectAccount } from './selectAccount.ts'
import type { SessionHooks } from './sessionHooks.ts'
import { sessionT } from './texts.ts'
import { createTurns, type IsCurrent } from './turns.ts'
import type { WalletState, WalletStore } from './WalletState.ts'

export interface WalletParts {
  keyring: KeyringCalls
  settings: ReturnType<typeof createSettingsStore>
  hooks: SessionHooks
  kept: Omit<typeof keptUnlock, 'isSessionPersistWanted' | 'setSessionPersist'>
  /** The next signature asks for the user again. */
  clearSignoff: () => void
  /** The phone's background service is at work. */
  isWatching: () => boolean
  /** Where the tabs of one browser hear each other. */
  channelName: string
}

const VAULT = appKeys.vault

/** How long an unlock waits for what the wallet had, and a lock for what wants to be saved first. */
const RESTORE_MS = 1200
const FAREWELL_MS = 2000
/** A worker that doesn't answer must not keep a wallet from being removed. */
const WIPE_TIMEOUT_MS = 10_000

const NO_VAULT = 'Not a ZELVAR vault backup'

const LOCKED: KeyringState = { status: 'locked', accounts: [] }
const NO_WALLET: KeyringState = { status: 'uninitialized', accounts: [] }

export function createWalletStore(parts: WalletParts) {
  const { keyring, settings, hooks, kept, clearSignoff, isWatching, channelName } = parts
  const turns = createTurns()
  let otherTabs: Lifecycle | undefined
  let stopListening: (() => void) | undefined
  const erasing = {
    vaultIsGone: () => otherTabs?.post('wipe'),
    forgetSettings: settings.getState().forget,
  }
  const timeout = () => Math.max(1, settings.getState().autoLockMinutes) * 60_000
  const autoLock = createAutoLock({
    timeout,
    lock: lockUnused,
    keptUntil: kept.keptUnlockExpiry,
    extendKept: kept.extendKeptUnlock,
    isWatching,
  })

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
      // Before the vault is read, so that no wipe in between is missed.
      listen()
      return told(async (isCurrent) => {
        await loadSettings()
        let state = await keyring.init(await storedVault())
        if (state.status === 'locked') state = (await reopen(extendSession, isCurrent)) ?? state
        const durableStorage = await hasDurableStorage()
        if (isCurrent()) show(state, { booted: true, durableStorage, error: null })
      })
    },

    unlock: (password, isTyped = true) =>
      told(async (isCurrent) => {
        try {
          const state = await followingOthers(isCurrent, () => keyring.unlock(password))
          if (!isCurrent()) return
          await forgetFailedUnlocks()
          await open(state, password, isCurrent)
        } catch (error) {
          if (!isCurrent()) return
          // A worker that stopped or ran out of memory says nothing about the password.
          if (sentenceOf(error) !== VAULT_AUTH_MESSAGE || !isTyped) throw error
          const { count, isTooMany } = await countFailedUnlock(get().failedUnlocks)
          if (!isTooMany) {
            set({ failedUnlocks: count })
            throw error
          }
          closeEverywhere()
          set({ error: (await erase()) ?? sessionT('wallet.wiped') })
        }
      }),

    lock: () => {
      close()
      return turns.take(async (isCurrent) => {
        await sayFarewell()
        otherTabs?.post('lock')
        const state = await keyring.lock()
        if (isCurrent()) show(state)
      })
    },

    wipe: async () => {
      closeEverywhere()
      const left = await turns.take(erase, WIPE_TIMEOUT_MS)
      if (left === undefined) return
      set({ error: left })
      throw new UserError(left)
    },

    startCreate: (words) => turns.take(() => keyring.startCreate(words)),

    stageImport: (phrase) =>
      told(async () => {
        await keyring.stageImport(phrase)
        set({ error: null })
      }),

    finishCreate: (password, origin) => make(password, () => keyring.finishCreate(password), origin),

    restorePasskeyBackup: (backup, key, associatedData, password) =>
      make(password, () => keyring.restorePortable(backup, key, associatedData, password)),

    restoreVault: (vault) =>
      turns.take(async (isCurrent) => {
        if (!isVault(vault)) throw new UserError(NO_VAULT)
        await notePasskeyOf(undefined)
        await withLock(VAULT_LOCK, async () => {
          if (await storedVault()) throw new UserError('A wallet already exists on this device')
          await kvStore.add(VAULT, vault)
        })
        await clearPasskeyData()
        keepStorage()
        const state = await keyring.init(vault)
        if (isCurrent()) show(state, { error: null })
      }),

    replaceVault: async (vault, password) => {
      if (!isVault(vault)) throw new UserError(NO_VAULT)
      closeEverywhere()
      return told(async (isCurrent) => {
        await leaveWallet()
        try {
          await replaceOnDevice(vault, erasing)
        } catch (cause) {
          await loadSettings(true)
          throw new UserError(sessionT('wallet.notReplaced'), { cause })
        }
        // For whoever forgets with a removed wallet (`onNoWallet`). No screen is drawn in between.
        show(NO_WALLET)
        show(LOCKED)
        const closed = await keyring.init(vault)
        if (!isCurrent()) return
        show(closed, { error: null, failedUnlocks: 0 })
        keepStorage()
        await open(await keyring.unlock(password), password, isCurrent)
      })
    },

    refreshAccounts: () =>
      turns.take(async (isCurrent) => {
        const state = await keyring.state()
        if (isCurrent()) show(state)
      }),

    addAccount: (walletId) =>
      turns.take((isCurrent) =>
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
          (accounts) => {
            const added = accounts.findLast(({ kind }) => kind === 'hd')
            if (added) notePhraseOrigin(added.walletId, 'typed')
            return added
          },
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
      turns.take(async (isCurrent) => {
        const { accounts: before, account: selected, activeIndex } = get()
        const gone = before.find((account) => account.id === id)
        if (gone) await resealKovraDeviceKey(gone, before, keyring).catch(() => undefined)
        const deleteMail = gone && (await mailOf(id, keyring))
        await change(
          isCurrent,
          () => keyring.removeAccount(id),
          (accounts) => selectAccount(accounts, selected?.id, activeIndex).account,
        )
        await deleteMail?.()
        if (gone) await hooks.accountRemoved.run(FAREWELL_MS, gone)
      }),

    setActiveAccount: async (id) => {
      const { accounts } = get()
      const account = accounts.find((one) => one.id === id)
      if (!account) return
      set(selectAccount(accounts, id, 0))
      await remember(account)
    },

    clearError: () => set({ error: null }),
    exportVaultBlob: storedVault,
    revealMnemonic: (password, walletId) => keyring.revealMnemonic(password, walletId),
  }))

  return {
    useWalletStore,

    noteActivity: (): void => {
      if (useWalletStore.getState().status === 'unlocked') autoLock.restart()
    },

    stop: (): void => {
      autoLock.stop()
      stopListening?.()
    },
  }

  function show({ status, accounts }: KeyringState, rest: Partial<WalletState> = {}): void {
    const { activeAccountId, activeAccountIndex } = settings.getState()
    const selected = selectAccount(accounts, activeAccountId, activeAccountIndex)
    useWalletStore.setState({ status, ...selected, ...rest })
  }

  /** A failure also stands in `error`. */
  function told(work: (isCurrent: IsCurrent) => Promise<void>): Promise<void> {
    return turns.take(async (isCurrent) => {
      try {
        await work(isCurrent)
      } catch (error) {
        const said = sentenceOf(error)
        // A wrong password needs no lookup: the screens translate that message themselves.
        const sentence =
          said === VAULT_AUTH_MESSAGE
            ? said
            : await withTimeout(errorSentence(error), RESTORE_MS, plainErrorSentence(error))
        if (isCurrent()) useWalletStore.setState({ error: sentence })
        throw error
      }
    })
  }

  /** At once: no screen shows the wallet, no late answer brings it back, and only its password opens it again. */
  function close(): void {
    turns.outdate()
    autoLock.stop()
    clearSignoff()
    void kept.clearKeptUnlock()
    if (useWalletStore.getState().status === 'unlocked') show(LOCKED)
  }

  /** Before a wipe. The other tabs hear of it once more when none can find the vault any longer. */
  function closeEverywhere(): void {
    close()
    otherTabs?.post('wipe')
  }

  /** After `close`, when nothing else is at work. */
  async function sayFarewell(): Promise<void> {
    await hooks.lock.run(FAREWELL_MS)
    // Once more: an unlock that was still at work may have kept its password.
    await kept.clearKeptUnlock()
  }

  /** The worker has opened the vault. The screens follow when the wallet's data is back. */
  async function open(state: KeyringState, password: string, isCurrent: IsCurrent): Promise<void> {
    if (!isCurrent()) return
    autoLock.start()
    await kept.saveKeptUnlock(password, timeout())
    await hooks.unlock.run(RESTORE_MS)
    if (isCurrent()) show(state, { error: null, failedUnlocks: 0 })
  }

  /** Opens the vault with the password that this tab kept. A password that no longer fits counts as none. */
  async function reopen(extend: boolean, isCurrent: IsCurrent): Promise<KeyringState | undefined> {
    const session = await kept.readKeptUnlock()
    if (!session) return undefined
    try {
      const state = await keyring.unlock(session.password)
      if (!isCurrent()) return undefined
      if (extend) {
        autoLock.start()
        await kept.saveKeptUnlock(session.password, timeout())
      } else autoLock.startUntil(session.expiresAt)
      await hooks.unlock.run(RESTORE_MS)
      return state
    } catch {
      await kept.clearKeptUnlock()
      return undefined
    }
  }

  function make(password: string, ask: () => Promise<VaultChange>, origin?: PhraseOrigin): Promise<void> {
    return told(async (isCurrent) => {
      await notePasskeyOf(password)
      const { state } = await followingOthers(isCurrent, ask)
      const [first] = state.accounts
      if (origin && first) notePhraseOrigin(first.walletId, origin)
      await keepPasskeyRecordsOf(password).catch(() => undefined)
      keepStorage()
      await open(state, password, isCurrent)
    })
  }

  /** `pick` says which account is selected afterwards. */
  async function change(
    isCurrent: IsCurrent,
    ask: () => Promise<VaultChange>,
    pick: (accounts: readonly WalletAccount[]) => WalletAccount | null | undefined,
  ): Promise<void> {
    const { state } = await followingOthers(isCurrent, ask)
    if (!isCurrent()) return
    const account = pick(state.accounts)
    show(state, { error: null, ...selectAccount(state.accounts, account?.id, 0) })
    // The vault is changed already: a selection that can't be stored is no failure of that.
    if (account) await remember(account).catch(() => undefined)
  }

  /** Where the worker refuses because another tab made or removed the wallet, the screens follow. */
  async function followingOthers<T>(isCurrent: IsCurrent, ask: () => Promise<T>): Promise<T> {
    try {
      return await ask()
    } catch (error) {
      // A worker that stopped doesn't answer any more.
      const state = await withTimeout(keyring.state(), FAREWELL_MS)
      if (state && isCurrent() && state.status !== useWalletStore.getState().status) {
        lockUnused()
        show(state)
      }
      throw error
    }
  }

  function remember({ id, index }: WalletAccount): Promise<void> {
    return settings.getState().update({ activeAccountId: id, activeAccountIndex: index })
  }

  async function leaveWallet(): Promise<void> {
    await hooks.wipe.run(FAREWELL_MS)
    await sayFarewell()
    await withTimeout(keyring.lock(), FAREWELL_MS)
  }

  /** Answers with a sentence about what could not be removed. */
  async function erase(): Promise<string | undefined> {
    await leaveWallet()
    const left = await eraseDevice(erasing)
    if (left === 'vault') {
      show(LOCKED)
      return sessionT('wallet.vaultLeft')
    }
    await withTimeout(keyring.init(null), FAREWELL_MS)
    show(NO_WALLET, { error: null, failedUnlocks: 0 })
    return left && sessionT('wallet.recordsLeft')
  }

  /** Another tab removed the wallet. */
  async function followWipe(): Promise<void> {
    endRecords()
    close()
    show(NO_WALLET, { booted: true, error: null, failedUnlocks: 0 })
    void settings.getState().forget()
    await turns.take(async (isCurrent) => {
      await hooks.wipe.run(FAREWELL_MS)
      await sayFarewell()
      await keyring.lock().catch(() => undefined)
      // The vault may still be there, or a new one already.
      const state = await keyring.init(await storedVault())
      if (state.status === 'locked') await loadSettings(true)
      if (isCurrent()) show(state)
    })
  }

  function listen(): void {
    if (otherTabs) return
    const channel = openLifecycle(channelName, (t) => {
      if (t === 'wipe') followWipe().catch(() => undefined)
      if (t === 'privacy') void loadSettings(true)
    })
    otherTabs = channel
    const unwatchSettings = settings.subscribe((now, before) => {
      if (!before.loaded || before.privacyMode || !now.privacyMode) return
      void hooks.privacy.run(FAREWELL_MS)
      // A tab that has privacy mode on already does nothing with it, so this ends.
      channel.post('privacy')
    })
    const unwatchPage = typeof document === 'undefined' ? undefined : autoLock.watchPage()
    stopListening = () => {
      channel.close()
      unwatchSettings()
      unwatchPage?.()
    }
  }

  /** If they can't be read, the defaults stay. */
  async function loadSettings(again = false): Promise<void> {
    const { loaded, load } = settings.getState()
    if (again || !loaded) await load().catch(() => undefined)
  }

  function lockUnused(): void {
    const { status, lock } = useWalletStore.getState()
    if (status === 'unlocked') lock().catch(() => undefined)
  }

  function keepStorage(): void {
    void requestDurableStorage().then((durableStorage) => useWalletStore.setState({ durableStorage }))
  }
}

async function storedVault(): Promise<VaultBlob | null> {
  return ((await kvStore.get(VAULT)) ?? null) as VaultBlob | null
}

function isVault(value: unknown): value is VaultBlob {
  return isRecord(value) && value['v'] === 1 && ['kdf', 'nonce', 'ct'].every((field) => value[field])
}

const sentenceOf = (error: unknown): string => (error instanceof Error ? error.message : String(error))

/** Answers with what deletes it. To be asked while the account's key still opens its list of threads. */
async function mailOf(accountId: string, keyring: KeyringCalls): Promise<() => Promise<void>> {
  const { createAccountStores } = await import('#app/storage/accountStores.ts')
  const stores = createAccountStores(keyring)
  const threads = await stores.loadMailThreads(accountId).catch(() => [])
  return () => stores.deleteAccountStores(accountId, threads)
}
