import { useEffect, useRef, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BrandBar } from '#app/ui/BrandBar.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { TextArea } from '#app/ui/TextArea.tsx'
import { Title } from '#app/ui/Title.tsx'
import { decodeReceiptLink } from '#receipts/core/receiptLink.ts'

import { BundleCheck } from './BundleCheck.tsx'
import { ReceiptCheck } from './ReceiptCheck.tsx'
import { type Subject, readSubject } from './readSubject.ts'
import { useVerifyT } from './texts.ts'

/** The public page on which anybody checks a receipt or a proof, with or without a wallet. It stores nothing. */
export function VerifyReceipt() {
  const t = useVerifyT()
  const [text, setText] = useState('')
  const [problem, setProblem] = useState<string>()
  const [checked, setChecked] = useState<{ subject: Subject; run: number }>()
  const file = useRef<HTMLInputElement>(null)

  const check = (subject: Subject) => {
    setProblem(undefined)
    // The same text again is a new look at the networks.
    setChecked((last) => ({ subject, run: (last?.run ?? 0) + 1 }))
  }
  const checkText = () => {
    const read = readSubject(text)
    if (typeof read === 'object') return check(read)
    setChecked(undefined)
    setProblem(t(read))
  }

  const run = checked?.run
  useEffect(() => {
    if (run) scrollTo({ top: 0 })
  }, [run])

  useEffect(() => {
    const readLink = () => {
      const fragment = location.hash.slice(1)
      if (!fragment) return
      const receipt = decodeReceiptLink(fragment)
      if (!receipt) {
        setChecked(undefined)
        return setProblem(t('verify.err.linkUnreadable'))
      }
      setText(JSON.stringify(receipt, null, 2))
      check({ receipt })
    }
    readLink()
    // A second link that is pasted into the same tab doesn't load the page anew.
    addEventListener('hashchange', readLink)
    return () => removeEventListener('hashchange', readLink)
  }, [t])

  return (
    <PageShell narrow>
      <BrandBar />
      <Title text={t('verify.intro')}>{t('verify.title')}</Title>
      {checked && (
        // Above the form: whoever opened a link came for this, and a pasted receipt is long.
        <div key={checked.run} className="z-group">
          {'receipt' in checked.subject ? (
            <ReceiptCheck receipt={checked.subject.receipt} />
          ) : (
            <BundleCheck bundle={checked.subject.bundle} />
          )}
        </div>
      )}
      <TextArea
        label={t('verify.field')}
        code
        purpose="text"
        rows={6}
        value={text}
        placeholder={'{"v":1,"id":"…"}'}
        onChange={setText}
        error={problem}
      />
      <BigButton disabled={text.trim() === ''} onClick={checkText}>
        {t('verify.verify')}
      </BigButton>
      <BigButton variant="ghost" icon="upload" onClick={() => file.current?.click()}>
        {t('verify.openFile')}
      </BigButton>
      <input
        ref={file}
        type="file"
        accept=".json,application/json"
        hidden
        onChange={({ target }) => {
          void target.files?.[0]?.text().then(setText)
          // Otherwise the same file can't be opened again.
          target.value = ''
        }}
      />
      <p className="z-note">{t('verify.bundleNote')}</p>
    </PageShell>
  )
}
