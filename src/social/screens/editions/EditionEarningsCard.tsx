import { useQuery } from '@tanstack/react-query'

import { Button } from '#app/ui/Button.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { toast } from '#app/ui/toast.ts'
import { withdrawEarnings } from '#social/editions/changeEditions.ts'
import { formatEditionPrice } from '#social/editions/editionTerms.ts'
import { editionOwed } from '#social/editions/readEditions.ts'
import type { PersonaCardProps } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { untilAnswered } from '#social/screens/untilAnswered.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useEditionT } from './texts.ts'

export function EditionEarningsCard({ address, onChanged }: PersonaCardProps) {
  const t = useEditionT()
  const { writer } = useSection()
  const { data: owed = 0n, refetch } = useQuery({
    queryKey: ['social-edition-owed', address],
    queryFn: () => editionOwed(address),
    refetchInterval: untilAnswered,
  })
  const { run, busy, blocked } = useToldAction({
    onDone: () => {
      toast(t('ed.earn.moved'))
      void refetch()
      onChanged()
    },
  })
  if (owed === 0n) return null
  return (
    <Pane>
      <div>
        <p className="z-note">{t('ed.earn.title')}</p>
        <p className="z-head z-money">{formatEditionPrice(owed)}</p>
        <p className="z-note">{t('ed.earn.body')}</p>
      </div>
      <div>
        <Button
          busy={busy}
          disabled={blocked && !busy}
          onClick={() => run((onProgress) => withdrawEarnings(writer, { onProgress }))}
        >
          {t(busy ? 'ed.earn.busy' : 'ed.earn.go')}
        </Button>
      </div>
    </Pane>
  )
}
