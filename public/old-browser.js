// Says so in a browser that is too old for the app, which would otherwise fail on its way or, where its code can't even be
// read, show nothing. So it is a script of its own, in what browsers of 2016 understand. The app doesn't wait for it.
{
  const TEXTS = {
    en: [
      'This browser is too old',
      'ZELVAR needs Safari 17.4, Chrome 120, Firefox 125 or a later one. On an iPhone or iPad, update the system.',
      'Your money is where it was. The recovery phrase opens the wallet on any device.',
    ],
    zh: [
      '浏览器版本太旧',
      'ZELVAR 需要 Safari 17.4、Chrome 120、Firefox 125 或更新的版本。在 iPhone 或 iPad 上，更新系统即可。',
      '资金没有变动。用助记词可以在任何设备上打开钱包。',
    ],
    ja: [
      'このブラウザは古すぎます',
      'ZELVARにはSafari 17.4、Chrome 120、Firefox 125以降が必要です。iPhoneやiPadでは、システムを更新してください。',
      '資産はそのままです。リカバリーフレーズがあれば、どの端末でもウォレットを開けます。',
    ],
    ko: [
      '브라우저가 너무 오래됐어요',
      'ZELVAR에는 Safari 17.4, Chrome 120, Firefox 125 이상이 필요해요. iPhone이나 iPad에서는 시스템을 업데이트해 주세요.',
      '돈은 그대로 있어요. 복구 문구가 있으면 어느 기기에서나 지갑을 열 수 있어요.',
    ],
  }
  const isNewEnough =
    'AbortSignal' in window &&
    'any' in AbortSignal &&
    'canParse' in URL &&
    'showPopover' in HTMLElement.prototype
  const root = document.getElementById('root')
  if (!isNewEnough && root) {
    const language = navigator.language.slice(0, 2)
    const [title, needed, money] = TEXTS[language] || TEXTS.en
    const page = document.createElement('main')
    page.className = 'z-page z-page--centered'
    page.lang = language in TEXTS ? language : 'en'
    for (const [tag, look, text] of [
      ['h1', 'z-title', title],
      ['p', 'z-text', needed],
      ['p', 'z-text', money],
    ]) {
      const line = document.createElement(tag)
      line.className = look
      line.textContent = text
      page.appendChild(line)
    }
    // Whatever the app draws goes with its place.
    root.parentNode.replaceChild(page, root)
  }
}
