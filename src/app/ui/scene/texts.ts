/*
 * Holds the sentences of the skin scene in four languages. `useSceneT` is for components; `sceneT`
 * serves plain functions, such as the picture preparation, which throws its refusals as finished
 * sentences.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * The limit of 30 MB is written out in each language and has to change together with
 * `SKIN_IMAGE_MAX_BYTES`. `{buddy}` is filled with the companion's id, untranslated.
 */
export const { t: sceneT, useT: useSceneT } = defineDictionary({
  en: {
    'skin.pet': 'Pet {buddy}',
    'picture.kind': 'Pick a JPG, PNG, WebP or GIF image.',
    'picture.tooLarge': 'That image is over 30 MB. Pick a smaller one.',
    'picture.unreadable': "That image couldn't be read. Try a JPG or PNG.",
    'picture.noCanvas': "This browser can't process images.",
  },
  zh: {
    'skin.pet': '摸摸 {buddy}',
    'picture.kind': '选择 JPG、PNG、WebP 或 GIF 图片。',
    'picture.tooLarge': '图片超过 30 MB，换一张小一点的。',
    'picture.unreadable': '无法读取这张图片，换一张 JPG 或 PNG。',
    'picture.noCanvas': '这个浏览器无法处理图片。',
  },
  ja: {
    'skin.pet': '{buddy}をなでる',
    'picture.kind': 'JPG、PNG、WebP、GIFのどれかを選んでください。',
    'picture.tooLarge': '画像が30 MBを超えています。小さいものを選んでください。',
    'picture.unreadable': 'この画像は読み込めません。JPGかPNGを試してください。',
    'picture.noCanvas': 'このブラウザでは画像を処理できません。',
  },
  ko: {
    'skin.pet': '{buddy} 쓰다듬기',
    'picture.kind': 'JPG, PNG, WebP, GIF 이미지를 골라 주세요.',
    'picture.tooLarge': '이미지가 30 MB를 넘어요. 더 작은 이미지를 골라 주세요.',
    'picture.unreadable': '이 이미지는 읽을 수 없어요. JPG나 PNG를 골라 주세요.',
    'picture.noCanvas': '이 브라우저에서는 이미지를 처리할 수 없어요.',
  },
})
