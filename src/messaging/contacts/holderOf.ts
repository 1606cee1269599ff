import { agreedOnMonad, ownerOfId, resolveHandle } from '#chains/mail/mailDirectory.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type { MailTarget } from '#messaging/core/mailTarget.ts'
import { t } from '#messaging/texts.ts'

/** Whose a public name or a number is. Says so where it is nobody's. */
export async function holderOf(target: Extract<MailTarget, { kind: 'handle' | 'id' }>): Promise<Hex> {
  // `name` is the target as a person would write it, with its `@` or `#`, and serves only the
  // error below. Both lookups end in the same check for a missing holder.
  const [name, holder] =
    target.kind === 'handle'
      ? [`@${target.handle}`, await agreedOnMonad((client) => resolveHandle(target.handle, client))]
      : [`#${target.id}`, await agreedOnMonad((client) => ownerOfId(target.id, client))]
  if (!holder) throw new UserError(t('noHolder', { name }))
  return holder
}
