import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: usePasswordsPanelT } = defineDictionary({
  en: {
    'pw.title': 'Kovra',
    'pw.sub': 'Passwords',
    'pw.opening': 'Opening Kovra...',
    'pw.askLabel': 'Did the file arrive?',
    'pw.askTitle': 'Is {name} in your downloads?',
    'pw.askBody':
      'The browser doesn’t tell us whether it saved the file. Look for it now: without it, a lost device means a lost vault.',
    'pw.notSaved': 'It isn’t there',
    'pw.saved': 'I have the file',
  },
  zh: {
    'pw.title': 'Kovra',
    'pw.sub': '密码',
    'pw.opening': '正在打开 Kovra…',
    'pw.askLabel': '文件保存好了吗？',
    'pw.askTitle': '下载里有 {name} 吗？',
    'pw.askBody': '浏览器不会告知文件是否已保存。现在就去确认：没有它，设备丢失后密码库就找不回来。',
    'pw.notSaved': '没有找到',
    'pw.saved': '文件已保存',
  },
  ja: {
    'pw.title': 'Kovra',
    'pw.sub': 'パスワード',
    'pw.opening': 'Kovraを開いています…',
    'pw.askLabel': 'ファイルは保存されましたか？',
    'pw.askTitle': 'ダウンロードに{name}はありますか？',
    'pw.askBody':
      'ブラウザからは保存できたかどうかわかりません。今のうちに確認してください。このファイルがないと、端末をなくしたときに保管庫を復元できません。',
    'pw.notSaved': '見つからない',
    'pw.saved': 'ファイルを確認した',
  },
  ko: {
    'pw.title': 'Kovra',
    'pw.sub': '비밀번호',
    'pw.opening': 'Kovra 여는 중…',
    'pw.askLabel': '파일이 저장됐나요?',
    'pw.askTitle': '다운로드 폴더에 {name} 파일이 있나요?',
    'pw.askBody':
      '브라우저는 저장됐는지 알려 주지 않아요. 지금 확인해 주세요. 이 파일이 없으면 기기를 잃었을 때 보관함을 되찾을 수 없어요.',
    'pw.notSaved': '없어요',
    'pw.saved': '파일이 있어요',
  },
})
