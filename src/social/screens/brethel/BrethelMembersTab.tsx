/*
 * Lists a Brethel's members and, for the founder of a closed one, puts a box above them to invite
 * an address or revoke its invite. Both actions share one typed address and one runner, so a
 * single `onDone` serves them. After a success it empties the field and calls `onChanged`, since
 * the members and the Brethel belong to the parent.
 */
import { useState } from 'react'

import { Button } from '#app/ui/Button.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LongList } from '#app/ui/LongList.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { toast } from '#app/ui/toast.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import { inviteToBrethel, revokeBrethelInvite } from '#social/graph/members.ts'
import { LitName } from '#social/screens/identity/LitName.tsx'
import { useSection } from '#social/screens/useSection.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useBrethelT } from './texts.ts'

/** The founder first. In a closed group they can let others in. */
export function BrethelMembersTab({
  brethel,
  members,
  isFounder,
  onChanged,
}: {
  brethel: Brethel
  /**
   * Undefined means not known yet and shows ghost rows, whereas an empty array shows an empty
   * list.
   */
  members: readonly Hex[] | undefined
  isFounder: boolean
  onChanged: () => void
}) {
  const t = useBrethelT()
  // Rows keep the order of `members`, as nothing is sorted here. The founder's note needs an exact
  // string match, so both addresses must have the same letter case.
  return (
    <>
      {isFounder && !brethel.info.open && <InviteBox brethel={brethel} onChanged={onChanged} />}
      {members ? (
        <Rows>
          <LongList items={members}>
            {(address) => (
              <Row
                key={address}
                mark={<Avatar address={address} size={32} />}
                name={<LitName address={address} />}
                {...(address === brethel.founder && { note: t('bhl.founderTag') })}
              />
            )}
          </LongList>
        </Rows>
      ) : (
        <GhostRows />
      )}
    </>
  )
}

function InviteBox({ brethel, onChanged }: { brethel: Brethel; onChanged: () => void }) {
  const t = useBrethelT()
  const { writer } = useSection()
  const [typed, setTyped] = useState('')
  // Remembers which action was started last, as the key of its toast text. It also decides whether
  // the invite button shows the busy mark.
  const [last, setLast] = useState<'bhl.invited' | 'bhl.inviteRevoked'>('bhl.invited')
  const { run, blocked, busy } = useToldAction({
    onDone: () => {
      toast(t(last))
      setTyped('')
      onChanged()
    },
  })
  // The cast checks nothing; `isHexAddress` decides whether the buttons can be used. Spaces around
  // a pasted address are dropped, so a field of blanks counts as empty and shows no error, while
  // "0x12" does.
  const address = typed.trim() as Hex
  const isAddress = isHexAddress(address)
  const cannot = blocked || !isAddress
  return (
    <Pane>
      <p className="z-head">{t('bhl.invite.title')}</p>
      <p className="z-note">{t('bhl.invite.body')}</p>
      <TextField
        code
        label={t('bhl.invite.address')}
        placeholder="0x…"
        disabled={blocked}
        value={typed}
        onChange={setTyped}
        error={address && !isAddress && t('bhl.invite.noAddress')}
      />
      <div className="z-pair">
        <Button
          busy={busy && last === 'bhl.invited'}
          disabled={cannot && !busy}
          onClick={() => {
            setLast('bhl.invited')
            run((onProgress) => inviteToBrethel(writer, brethel, address, { onProgress }))
          }}
        >
          {t('bhl.invite.go')}
        </Button>
        <Button
          intent="ghost"
          disabled={cannot}
          onClick={() => {
            // Keeps the busy mark off the invite button while a revocation runs.
            setLast('bhl.inviteRevoked')
            run((onProgress) => revokeBrethelInvite(writer, brethel, address, { onProgress }))
          }}
        >
          {t('bhl.invite.revoke')}
        </Button>
      </div>
    </Pane>
  )
}
