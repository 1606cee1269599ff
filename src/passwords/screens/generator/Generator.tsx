/*
 * Draws a random password or passphrase from a recipe and shows it with its strength. The controls
 * all end in make, which merges their change into the recipe and draws a new value in the same
 * step. The value leaves through onCopied when it is copied, or through onUse when the caller
 * offers that. GeneratorPage wraps the same part in a page of its own, where a value can only be
 * copied.
 */
import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { SelectRow } from '#app/ui/SelectRow.tsx'
import { Slider } from '#app/ui/Slider.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { CopyButton } from '#passwords/screens/parts/CopyButton.tsx'
import { ErrorLine } from '#passwords/screens/parts/ErrorLine.tsx'
import { Heading } from '#passwords/screens/parts/Heading.tsx'

import { type Recipe, FIRST_RECIPE, makeValue, strengthOf } from './recipe.ts'
import { useGeneratorT } from './texts.ts'

/**
 * The keys must be names of boolean fields in Recipe, since each checkbox reads recipe[set] and
 * writes it back through make. The texts are labels only.
 */
const SETS = { lower: 'a-z', upper: 'A-Z', digits: '0-9', symbols: '!@#' }
/**
 * Here the values matter: each is the option's id and goes into the recipe as the separator
 * itself, while the key only finds its label.
 */
const SEPARATORS = { dash: '-', space: ' ', dot: '.', underscore: '_' }

export function GeneratorPage({ onCopied }: { onCopied: (password: string) => void }) {
  const t = useGeneratorT()
  return (
    <div className="kovra-page">
      <Heading text={t('text')}>{t('title')}</Heading>
      <Generator onCopied={onCopied} />
    </div>
  )
}

export function Generator({
  onUse,
  onCopied,
}: {
  /**
   * Without this the button for using the value is left out.
   */
  onUse?: (value: string) => void
  onCopied?: (value: string) => void
}) {
  const t = useGeneratorT()
  // The initializer is a function, so the first value is drawn once and not again on each render.
  // Recipe and value share one state, so a value is not shown beside the settings of another.
  const [{ recipe, value }, setMade] = useState(() => ({
    recipe: FIRST_RECIPE,
    value: makeValue(FIRST_RECIPE),
  }))
  // Even an empty change draws again, which is how the refresh button works with make({}).
  // Switching the mode keeps length and words, so switching back finds them as they were.
  const make = (change: Partial<Recipe>) => {
    const next = { ...recipe, ...change }
    setMade({ recipe: next, value: makeValue(next) })
  }
  // Strength is worked out from the recipe, not from the characters drawn. With no kind of
  // character chosen the value is empty, and an error line takes the place of the grade.
  const { bits, grade, tone } = strengthOf(recipe)
  return (
    <div className="z-group">
      <Segments
        label={t('mode')}
        choices={[
          { id: 'password', text: t('password') },
          { id: 'passphrase', text: t('passphrase') },
        ]}
        chosen={recipe.mode}
        onChoose={(mode) => make({ mode })}
      />
      <output
        className="z-shown z-mono kovra-whole"
        aria-label={t('value')}
        translate="no"
        // A press selects the whole of it, and many copy it by hand.
        onCopy={() => value && onCopied?.(value)}
      >
        {value}
      </output>
      {value ? (
        <p className="z-note">
          <Tag tone={tone}>{t(grade)}</Tag> {t('bits', { bits })}
        </p>
      ) : (
        <ErrorLine error={t('noSet')} />
      )}
      {recipe.mode === 'password' ? (
        <>
          <Slider
            label={t('length', { n: recipe.length })}
            least={8}
            most={64}
            value={recipe.length}
            onChange={(length) => make({ length })}
          />
          <div className="kovra-keys kovra-keys--apart">
            {Object.entries({ ...SETS, unambiguous: t('unambiguous') }).map(([set, text]) => (
              <Check
                key={set}
                checked={recipe[set as keyof Recipe] === true}
                onChange={(on) => make({ [set]: on })}
              >
                {text}
              </Check>
            ))}
          </div>
        </>
      ) : (
        <>
          <Slider
            label={t('words', { n: recipe.words })}
            least={4}
            most={12}
            value={recipe.words}
            onChange={(words) => make({ words })}
          />
          <Rows>
            <SelectRow
              label={t('between')}
              options={Object.entries(SEPARATORS).map(([name, id]) => ({
                id,
                text: t(name as keyof typeof SEPARATORS),
              }))}
              chosen={recipe.separator}
              onChoose={(separator) => make({ separator })}
            />
          </Rows>
        </>
      )}
      <div className="kovra-keys">
        <Button intent="ghost" icon="refresh" onClick={() => make({})}>
          {t('another')}
        </Button>
        {value && <CopyButton text={value} label={t('copy')} onCopied={() => onCopied?.(value)} />}
      </div>
      {value && onUse && <BigButton onClick={() => onUse(value)}>{t('use')}</BigButton>}
    </div>
  )
}
