import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'

import { useCashOutT } from './texts.ts'
import type { Tasks } from './useCashOut.ts'

export function TaskNews({ tasks, place }: { tasks: Tasks; place: string }) {
  const t = useCashOutT()
  const { problem, ending, resume } = tasks.action
  if (tasks.place !== place) return null
  return (
    <>
      {tasks.success && <Notice tone="good">{tasks.success}</Notice>}
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
      {resume && ending?.is === 'partial' && !ending.canStartOver && (
        <Button intent="ghost" icon="shield" onClick={resume}>
          {t('cashOut.restrict')}
        </Button>
      )}
    </>
  )
}
