/**
 * Holds the page's texts in English and Chinese and puts them into its elements. `translatePage`
 * picks the language, keeps it in a module variable and then fills the marked elements; `textOf`
 * reads that variable at each call. Text requested before `translatePage` has run is therefore
 * English. Strings already handed out stay as they are when the language changes.
 */
type Language = 'en' | 'zh'

/**
 * `satisfies` checks that each entry has both languages but keeps the exact keys, from which
 * `TextKey` is derived. An entry without `zh` doesn't compile.
 */
const texts = {
  exit: { en: 'Exit', zh: '退出' },
  ok: { en: 'OK', zh: '完成' },
  undo: { en: 'Undo', zh: '撤销' },
  redo: { en: 'Redo', zh: '重做' },
  insert: { en: 'Insert', zh: '插入' },
  writeText: { en: 'Text', zh: '文字' },
  draw: { en: 'Draw', zh: '画笔' },
  highlight: { en: 'Highlight', zh: '高亮' },
  edit: { en: 'Edit', zh: '编辑' },
  save: { en: 'Save', zh: '保存' },
  find: { en: 'Find', zh: '查找' },
  more: { en: 'More', zh: '更多' },
  color: { en: 'Color', zh: '颜色' },
  size: { en: 'Size', zh: '大小' },
  black: { en: 'Black', zh: '黑色' },
  red: { en: 'Red', zh: '红色' },
  blue: { en: 'Blue', zh: '蓝色' },
  green: { en: 'Green', zh: '绿色' },
  yellow: { en: 'Yellow', zh: '黄色' },
  pink: { en: 'Pink', zh: '粉色' },

  addImage: { en: 'Add image', zh: '添加图片' },
  addSign: { en: 'Add sign', zh: '添加签名' },
  addWatermark: { en: 'Add watermark', zh: '添加水印' },
  sharePdf: { en: 'Share PDF', zh: '分享 PDF' },
  shareAsImg: { en: 'Share As Img', zh: '以图片分享' },
  print: { en: 'Print', zh: '打印' },
  firstPage: { en: 'First page', zh: '第一页' },
  lastPage: { en: 'Last page', zh: '最后一页' },
  goToPage: { en: 'Go to page…', zh: '转到页面…' },
  formScripts: { en: 'Run form scripts', zh: '运行表单脚本' },
  scriptsStopped: { en: "The document's scripts were stopped.", zh: '文档脚本已停止。' },

  findInDocument: { en: 'Find in document', zh: '在文档中查找' },
  previousMatch: { en: 'Previous match', zh: '上一个' },
  nextMatch: { en: 'Next match', zh: '下一个' },
  noMatch: { en: 'Not found', zh: '未找到' },
  close: { en: 'Close', zh: '关闭' },

  confirm: { en: 'OK', zh: '确定' },
  cancel: { en: 'Cancel', zh: '取消' },
  clear: { en: 'Clear', zh: '清除' },
  insertSignature: { en: 'Insert signature', zh: '插入签名' },
  signHere: { en: 'Sign here', zh: '在此签名' },
  signatures: { en: 'Signatures', zh: '签名' },
  addSignature: { en: 'Add Signature', zh: '添加签名' },
  removeSignature: { en: 'Remove signature', zh: '删除签名' },

  watermarkText: { en: 'Watermark text', zh: '水印文字' },
  watermarkHint: { en: 'Leave it empty to remove the watermark.', zh: '留空可移除水印。' },
  pageNumber: { en: 'Page number', zh: '页码' },
  password: { en: 'This document is protected. Enter its password.', zh: '此文档受密码保护，请输入密码。' },
  wrongPassword: { en: 'That password is wrong. Try again.', zh: '密码错误，请重试。' },
  unsavedChanges: { en: 'Save your changes before leaving?', zh: '离开前是否保存更改？' },
  leaveWithoutSaving: { en: "Don't save", zh: '不保存' },
  stay: { en: 'Stay', zh: '继续编辑' },

  opening: { en: 'Opening…', zh: '正在打开…' },
  saving: { en: 'Saving…', zh: '正在保存…' },
  saveFailed: {
    en: 'The document could not be saved. Your changes are still here; try again.',
    zh: '文档保存失败。您的更改仍在此处，请重试。',
  },
  unreadablePicture: { en: 'This picture cannot be read.', zh: '无法读取此图片。' },
  missingFile: { en: 'The document cannot be found.', zh: '找不到该文档。' },
  damagedFile: { en: 'This is not a PDF document, or it is damaged.', zh: '该文件不是 PDF 文档或已损坏。' },
  lockedFile: { en: 'The document stays closed without its password.', zh: '没有密码，无法打开该文档。' },
  noConnection: { en: 'There is no connection.', zh: '无网络连接。' },
  tryAgain: { en: 'Try again', zh: '重试' },
  oldWebView: {
    en: 'PDF documents cannot be opened here. Update the system web view and try again.',
    zh: '此处无法打开 PDF 文档。请更新系统 WebView 后重试。',
  },
  unreadableFile: { en: 'The document cannot be opened.', zh: '无法打开该文档。' },
} satisfies Record<string, Record<Language, string>>

export type TextKey = keyof typeof texts

/**
 * Shared by all importers, so one call of `translatePage` decides the language for dialogs and
 * failure messages too.
 */
let language: Language = 'en'

export const textOf = (key: TextKey): string => texts[key][language]

/**
 * Translates the page. `tag` is a language tag, such as "zh-CN". Elements name their texts in `data-text` and
 * `data-label`.
 */
export function translatePage(tag: string): void {
  // Must be set before the loops, because `textOf` reads it. Only the start of the tag counts, in
  // any case: "zh-CN" and "ZH" give 'zh', "fr" gives 'en'.
  language = /^zh/i.test(tag) ? 'zh' : 'en'
  document.documentElement.lang = language === 'zh' ? 'zh-CN' : 'en'
  // The compiler can't check names written in the HTML, hence the cast. A name without an entry in
  // `texts` makes `textOf` throw, and the elements after it stay untranslated.
  const keyOf = (name: string | undefined) => name as TextKey
  // Setting `textContent` replaces all children, so an element with an icon inside needs
  // `data-label` instead.
  for (const element of document.querySelectorAll<HTMLElement>('[data-text]'))
    element.textContent = textOf(keyOf(element.dataset.text))
  // Leaves the content alone and sets both the name for screen readers and the tooltip.
  for (const element of document.querySelectorAll<HTMLElement>('[data-label]'))
    element.ariaLabel = element.title = textOf(keyOf(element.dataset.label))
}
