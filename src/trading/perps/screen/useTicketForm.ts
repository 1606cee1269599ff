import { useState } from 'react'

import { type PerpsPrefill, type TicketForm, firstForm } from '#trading/perps/core/ticket.ts'

export interface TicketFormState {
  readonly form: TicketForm
  readonly change: (change: Partial<TicketForm>) => void
}

export function useTicketForm(initial: PerpsPrefill): TicketFormState {
  const [form, setForm] = useState(() => firstForm(initial))
  return { form, change: (change) => setForm((now) => ({ ...now, ...change })) }
}
