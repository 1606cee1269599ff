/*
 * Holds the sentences that preparing a picture or video can show to a person, in four languages
 * under the same keys. `compressVideo` and `cleanImage` look them up either for an error or for
 * the `kept` note that explains why a file wasn't encoded anew.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * Three keys, `noTrack`, `cannotEncode` and `empty`, are also the strings that `encode` returns in
 * `compressVideo.ts`, where they are passed to `t` as they come. Renaming one means changing both
 * places. `stopped` and `staysOut` become messages of a `UserError`, whereas the rest accompany a
 * file that was still prepared. A new key belongs in each of the four languages.
 */
export const { t } = defineDictionary({
  en: {
    stopped: 'Stopped.',
    noCodecs: 'This browser cannot compress video, so the original will be used.',
    failed: 'This video could not be compressed, so the original will be used.',
    noTrack: 'No video track was found in this file, so it will be used as it is.',
    cannotEncode: 'This browser cannot encode this video, so the original will be used.',
    empty: 'Compressing produced nothing, so the original will be used.',
    smallAlready: 'This video is already as small as it gets.',
    pictureKept: 'This picture could not be made smaller. What it says about place and device was removed.',
    staysOut:
      'This file may name the place where it was taken, and that cannot be removed here. It stays out unless you choose the original.',
  },
  zh: {
    stopped: '已停止。',
    noCodecs: '这个浏览器无法压缩视频，所以会使用原视频。',
    failed: '这段视频无法压缩，所以会使用原视频。',
    noTrack: '文件里没有视频画面，所以会原样使用。',
    cannotEncode: '这个浏览器无法重新编码这段视频，所以会使用原视频。',
    empty: '压缩后没有内容，所以会使用原视频。',
    smallAlready: '这段视频已经不能再小了。',
    pictureKept: '这张图片无法缩小。其中的位置和设备信息已移除。',
    staysOut: '这个文件可能带有拍摄地点，而这里无法移除。除非你选择使用原文件，否则不会发布。',
  },
  ja: {
    stopped: '中止しました。',
    noCodecs: 'このブラウザは動画を圧縮できないため、元の動画を使います。',
    failed: 'この動画は圧縮できなかったため、元の動画を使います。',
    noTrack: 'このファイルには映像がないため、そのまま使います。',
    cannotEncode: 'このブラウザはこの動画を変換できないため、元の動画を使います。',
    empty: '圧縮しても中身が得られなかったため、元の動画を使います。',
    smallAlready: 'この動画はこれ以上小さくなりません。',
    pictureKept: 'この画像は小さくできませんでした。位置情報と端末情報は取り除きました。',
    staysOut:
      'このファイルには撮影場所が含まれている可能性があり、ここでは取り除けません。元のファイルを選ばない限り、投稿には含まれません。',
  },
  ko: {
    stopped: '중지했어요.',
    noCodecs: '이 브라우저는 동영상을 압축할 수 없어서 원본을 써요.',
    failed: '이 동영상을 압축하지 못해서 원본을 써요.',
    noTrack: '이 파일에는 영상이 없어서 그대로 써요.',
    cannotEncode: '이 브라우저는 이 동영상을 변환할 수 없어서 원본을 써요.',
    empty: '압축 결과가 비어 있어서 원본을 써요.',
    smallAlready: '이 동영상은 더 작아지지 않아요.',
    pictureKept: '이 사진은 줄이지 못했어요. 위치와 기기 정보는 지웠어요.',
    staysOut:
      '이 파일에는 촬영 장소가 들어 있을 수 있는데 여기서는 지울 수 없어요. 원본을 고르지 않으면 게시물에 넣지 않아요.',
  },
})
