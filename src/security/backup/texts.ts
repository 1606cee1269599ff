import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: backupT, useT: useBackupT } = defineDictionary({
  en: {
    'file.notBackup': 'That file isn’t a ZELVAR backup, or it’s damaged.',
  },
  zh: {
    'file.notBackup': '这个文件不是 ZELVAR 的备份，或者已经损坏。',
  },
  ja: {
    'file.notBackup': 'ZELVARのバックアップではないか、ファイルが壊れています。',
  },
  ko: {
    'file.notBackup': 'ZELVAR 백업이 아니거나 손상된 파일이에요.',
  },
})
