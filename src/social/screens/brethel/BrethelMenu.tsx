/*
 * Puts two actions on a Brethel behind an overflow menu: copying its id and leaving it. Leaving
 * goes through the section's writer, and once it is done a toast says so and `onChanged` tells the
 * parent, which supplies the membership.
 */
import { copyText } from '#app/ui/copyText.ts'
import { OverflowMenu } from '#app/ui/OverflowMenu.tsx'
import { toast } from '#app/ui/toast.ts'
import type { Brethel } from '#social/graph/brethels.ts'
import { type Membership, leaveBrethel } from '#social/graph/members.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useBrethelT } from './texts.ts'

export function BrethelMenu({
  brethel: { id },
  membership,
  onChanged,
}: {
  brethel: Brethel
  membership: Membership | undefined
  onChanged: () => void
}) {
  const t = useBrethelT()
  const { writer } = useSection()
  const { run, blocked } = useToldAction({
    onDone: () => {
      toast(t('bhl.left'))
      onChanged()
    },
  })
  // An unknown membership, a founder or a blocked action makes the second item `false` instead of
  // an entry, so leaving is offered just to ordinary members.
  return (
    <OverflowMenu
      label={t('bhl.options')}
      items={[
        { icon: 'copy', text: t('bhl.copyId'), onChoose: () => void copyText(id, t('bhl.idLabel')) },
        membership?.member === true &&
          !membership.founder &&
          !blocked && {
            icon: 'close',
            text: t('bhl.leave'),
            destructive: true,
            onChoose: () => run((onProgress) => leaveBrethel(writer, id, { onProgress })),
          },
      ]}
    />
  )
}
