import { expect, test } from 'vitest'

import { noteReadsLike, readsLike } from './alike.ts'

test.each<[string, string[], string[]]>([
  [
    'Lisa',
    [
      'Lisa New Phone',
      'lisa neues Handy',
      'Lisa’s new number',
      'Lisas neues Handy',
      'Lisa xx',
      'Lisa (Berlin)',
      'Lisa Nеw',
      'Lisa 2',
      'Lisa W.',
      'Real Lisa',
      'Hi Mum Its Lisa',
      'Lisa broke her arm',
      '@lisanewphone',
      'lisanew.eth',
      '@thereallisa',
    ],
    [
      'Lisa Newman',
      'Lisa Sim',
      'Lisas Blumen',
      'lisa maria weber',
      '@lisa_weber',
      '@lisaweber',
      'Melisa',
      'Salon Lisa',
    ],
  ],
  [
    'Ben Miller',
    [
      'Miller, Ben',
      'B. Miller',
      'Ben M1ller',
      'Ben Millers neue Nummer',
      'Ben (new phone)',
      '@benmiller_berlin',
    ],
    ['Benjamin Miller', 'Ben Smith', 'Anna Miller', 'Mr. Miller'],
  ],
  [
    'Anna',
    ['Hi, it’s Anna!'],
    ['Dr. Anna Koch 🌸', 'Anna-Maria', 'Anna d’Angelo', 'Pizzeria da Anna', 'Anna & Co.'],
  ],
  ['Ben', ['Ben Zweithandy'], ['Ben Neuhaus', '@bennett', 'Benthe']],
  ['Jim', ['My Jim'], ['Jimmy']],
  ['João', ['João Novo Número'], ['João Novais']],
  ['anna.eth', ['Anna, new phone'], ['Anna Koch', '@anna_koch']],
  ['Anna Koch', ['Anna K.', 'Koch Anna'], ['Hanna Koch', 'Anna Kochmann']],
  ['Jo Li', ['jo li new'], ['Jolie', 'Jolie Chocolates']],
  ['王伟', ['王伟新号', '王伟（工作）', '王伟 新账号', '我是王伟'], ['王伟杰', '王小伟', '王伟新']],
  ['丽莎', ['丽莎新手机', '丽莎备用'], ['陈丽莎', '蒙娜丽莎', '丽莎工作室']],
  ['山田', ['山田（新しい電話）', '山田 携帯'], ['山田太郎', '山田 新', '山田新一', '山田電機株式会社']],
  ['リサちゃん', ['リサ', 'リサ 新しい携帯', 'リサ機種変'], ['リサ・ロペス', 'リサイクルショップ']],
  ['由乃', ['由乃です'], ['我妻 由乃']],
  ['김민수', ['김민수 새 계정', '김민수새폰'], ['김민정', '민수']],
  ['민수씨', ['민수 새번호'], ['민수정']],
  ['엄마', ['엄마폰', '엄마 새 번호'], ['엄마손식당']],
  ['리사', ['진짜 리사', '리사 새폰'], ['리사 박', '김리사', '모나리사']],
])('beside %s, %j are asked about, and %j are other people', (known, asked, others) => {
  const isAsked = (name: string) => readsLike(name)(known) !== undefined
  expect([asked.filter(isAsked), others.filter(isAsked)]).toEqual([asked, []])
})

test.each<[string, string[], string[]]>([
  [
    'Lisa',
    ['hey it’s lisa, new number', 'Hi, this is Lisa', 'Lisa (new phone)'],
    ['Present for Lisa', 'Lisa’s new phone', 'Tea with Lisa, Tom'],
  ],
  ['王伟', ['我是王伟，换号了'], ['王伟的新手机', '王伟电话费']],
  ['田中さん', ['田中です'], ['田中さんの携帯代']],
  ['민수', ['나 민수'], ['민수 전화요금']],
])('a note claims to be %s in %j, and only speaks about them in %j', (known, asked, others) => {
  const isAsked = (note: string) => noteReadsLike(note)(known) !== undefined
  expect([asked.filter(isAsked), others.filter(isAsked)]).toEqual([asked, []])
})
