import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'

import { useIdentityT } from './texts.ts'

/** Asked once, before the first post is shown. */
export function IdentityChoiceCard({
  onAnonymous,
  onLight,
}: {
  onAnonymous: () => void
  onLight: () => void
}) {
  const t = useIdentityT()
  return (
    <section className="z-group">
      <div className="z-say-title">
        <h2 className="z-title">{t('prof.intro.title')}</h2>
        <p className="z-text">{t('prof.intro.body')}</p>
      </div>
      <Rows>
        <Row
          icon="mask"
          name={t('prof.intro.anon')}
          note={t('prof.intro.anonBody')}
          go
          onClick={onAnonymous}
        />
        <Row
          icon="person"
          name={t('prof.intro.light')}
          note={t('prof.intro.lightBody')}
          go
          onClick={onLight}
        />
      </Rows>
      <p className="z-note">{t('prof.intro.foot')}</p>
    </section>
  )
}
