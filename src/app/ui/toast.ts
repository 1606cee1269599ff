// The one channel for short feedback: what is now true and needs no answer.

import type { IconName } from './icons.ts'

export type ToastKind = 'info' | 'positive' | 'alert'

export interface ToastItem {
  id: number
  text: string
  kind: ToastKind
  act?: ToastAct | undefined
  /** It stays for longer than it takes to read, so the person can send it away. */
  lingers: boolean
}

/** For what mustn't take the screen from somebody who is writing. Pressing it also sends the toast away. */
export interface ToastAct {
  label: string
  run: () => void
}

export const TOAST_MARKS: Readonly<Record<ToastKind, IconName | undefined>> = {
  info: undefined,
  positive: 'check',
  alert: 'warn',
}

const READ_MS = 5000

let nextId = 1
let toasts: readonly ToastItem[] = []

/** Each gets the list after every change, oldest first, never more than three. */
export const toastListeners = new Set<(list: readonly ToastItem[]) => void>()

export const currentToasts = (): readonly ToastItem[] => toasts

export function toast(text: string, kind: ToastKind = 'info', ms = 2600, act?: ToastAct): void {
  if (holds > 0) return void waiting.push([text, kind, ms, act])
  const id = nextId++
  show([...toasts, { id, text, kind, act, lingers: ms > READ_MS }].slice(-3))
  setTimeout(() => dropToast(id), ms)
}

let holds = 0
let waiting: Parameters<typeof toast>[] = []

/** While somebody weighs a payment nothing lies over it: new toasts wait until the answer ends this. */
export function holdToasts(): () => void {
  holds++
  show([...toasts])
  return () => {
    holds--
    if (holds > 0) return
    const due = waiting.slice(-3)
    waiting = []
    for (const one of due) toast(...one)
  }
}

export function dropToast(id: number): void {
  if (toasts.some((item) => item.id === id)) show(toasts.filter((item) => item.id !== id))
}

function show(list: readonly ToastItem[]): void {
  toasts = list
  for (const listener of toastListeners) listener(list)
}
