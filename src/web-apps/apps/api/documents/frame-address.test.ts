/*
 * Checks which page opens in the editor frame and which parameters its address carries. A helper
 * builds configurations in their checked form, and `getAppPath` and `getAppParameters` turn them
 * into the two halves of the address. The path also depends on browser globals, namely the script
 * list, `window` and `localStorage`, so these are stubbed and removed again after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DocumentSection, EditorConfig, EditorSection } from './editor-config'
import { getAppParameters, getAppPath } from './frame-address'

const apps = 'https://office.example/web-apps/apps/'

beforeEach(() => {
  // Without `extensionParams`, the applications folder is derived from the script address.
  vi.stubGlobal('window', {})
  // The search runs from the last script to the first, so it has to skip `b.js`. Cutting the other
  // address before "api/documents/" leaves the value of `apps`.
  vi.stubGlobal('document', { scripts: [{ src: `${apps}api/documents/api.js?v=2` }, { src: 'https://a/b.js' }] })
})
afterEach(() => vi.unstubAllGlobals())

/**
 * The empty methods are needed because the code makes a trial write before it reads. If that write
 * threw, the stored type would be ignored and null used instead.
 */
function storeEditorType(type: string | null): void {
  vi.stubGlobal('localStorage', { setItem() {}, removeItem() {}, getItem: () => type })
}

/** Returns a configuration as it is after the check. */
function config(top: EditorConfig, document: DocumentSection, editorConfig: EditorSection = {}): EditorConfig {
  // The spread is shallow: a `customization` passed by a test replaces the empty one completely.
  const section = { lang: 'en', customization: {}, ...editorConfig }
  const placed = { frameEditorId: 'iframeEditor', parentOrigin: 'https://office.example' }
  // `top` comes after the preset values, so a test can override the type, frame id and origin.
  return { type: 'mobile', ...placed, ...top, document: { key: 'k1', ...document }, editorConfig: section }
}

test('builds the address of the editor for a text document on a phone', () => {
  // With editing allowed and mode "edit", no `mode` parameter is expected. The origin keeps its
  // ":" and "/" unescaped.
  const phone = config({ documentType: 'word' }, { fileType: 'docx', permissions: { edit: true } }, { mode: 'edit' })
  expect(getAppPath(phone) + getAppParameters(phone)).toBe(
    `${apps}documenteditor/mobile/index.html?_dc=0&lang=en&customer=HOLLOWMERE&type=mobile` +
      '&frameEditorId=iframeEditor&isForm=false&parentOrigin=https://office.example&fileType=docx',
  )
})

// For an embedded PDF file, `permissions: {}` and no permissions differ. An empty object allows
// filling in forms, because `edit` isn't false, so an unknown `isForm` leads to the common page
// and a true one to "forms". Without the object, filling is off and the "embed" page opens.
test.each<[path: string, settings: Parameters<typeof config>]>([
  ['spreadsheeteditor/main/index.html', [{ type: 'desktop' }, { fileType: 'xlsx' }]],
  ['presentationeditor/embed/index.html', [{ type: 'embedded', documentType: 'Slide' }, { fileType: 'pptx' }]],
  ['documenteditor/mobile/index.html', [{ documentType: 'pdf' }, { fileType: 'djvu' }]],
  ['pdfeditor/main/index.html', [{ type: 'desktop', documentType: 'pdf' }, { fileType: 'djvu' }]],
  ['pdfeditor/mobile/index.html', [{ documentType: 'pdf' }, { fileType: 'pdf' }]],
  ['common/index.html', [{ type: 'desktop' }, { fileType: 'pdf' }]],
  ['documenteditor/main/index.html', [{ type: 'desktop' }, { fileType: 'pdf', isForm: true }]],
  ['pdfeditor/main/index.html', [{ type: 'desktop' }, { fileType: 'pdf', isForm: false }]],
  ['common/index.html', [{ type: 'embedded' }, { fileType: 'pdf', permissions: {} }]],
  ['documenteditor/embed/index.html', [{ type: 'embedded' }, { fileType: 'pdf', permissions: { edit: false } }]],
  ['documenteditor/forms/index.html', [{ type: 'embedded' }, { fileType: 'pdf', isForm: true, permissions: {} }]],
  ['documenteditor/embed/index.html', [{ type: 'embedded' }, { fileType: 'pdf', isForm: true }]],
  ['visioeditor/mobile/index.html', [{}, { fileType: 'vsdx' }]],
  ['documenteditor/mobile/index_internal.html', [{}, { fileType: 'docx' }, { mode: 'editole' }]],
  ['documenteditor/mobile/index_loader.html', [{}, { fileType: 'docx' }, { customization: { loaderName: 'A' } }]],
  [
    'documenteditor/mobile/index.html',
    [{}, { fileType: 'docx' }, { targetApp: 'desktop', customization: { loaderName: 'A' } }],
  ],
])('the page %s opens for [configuration, document, editor settings] = %j', (path, settings) => {
  // With no stored choice, the type "mobile" from the helper stays in effect.
  storeEditorType(null)
  expect(getAppPath(config(...settings))).toBe(apps + path)
})

test('a stored choice opens the desktop editor on a phone, unless the host forbids it', () => {
  storeEditorType('desktop')
  const phone = config({ documentType: 'cell' }, { fileType: 'xlsx' })
  expect(getAppPath(phone)).toBe(`${apps}spreadsheeteditor/main/index.html`)
  // `getAppPath` notes the user's choice in the configuration as a side effect, so this only holds
  // after the call above.
  expect(phone.editorConfig?.forceDesktop).toBe(true)
  // Only the path changes to the desktop editor; the parameter still reports the configured type.
  expect(getAppParameters(phone)).toContain('&type=mobile&')

  // The host's setting is checked before the stored choice, so "desktop" in the storage has no
  // effect here.
  const strict = config({}, { fileType: 'xlsx' }, { customization: { mobile: { disableForceDesktop: true } } })
  expect(getAppPath(strict)).toBe(`${apps}spreadsheeteditor/mobile/index.html`)
})

// A PDF file or form template that can't be edited gets "fillforms" instead of "view". For other
// files, `review: true` prevents view mode even if `edit` is false.
test.each<[parameters: string, settings: Parameters<typeof config>]>([
  ['mode=view&isForm=false', [{}, { fileType: 'docx', permissions: { edit: false } }]],
  ['isForm=false', [{}, { fileType: 'docx', permissions: { edit: false, review: true } }]],
  ['mode=view&isForm=false', [{}, { fileType: 'docx' }, { mode: 'view' }]],
  ['mode=fillforms&isForm=true', [{}, { fileType: 'hform', permissions: { edit: false } }]],
  ['mode=fillforms', [{}, { fileType: 'pdf' }, { mode: 'view' }]],
  ['isForm=false', [{}, { fileType: 'pdf', isForm: false }]],
])('the address contains "%s" for [configuration, document, editor settings] = %j', (parameters, settings) => {
  // The neighbouring parameters are part of the expected text, so an extra one in between fails
  // the test. This also proves that `isForm` is left out for a PDF file that doesn't specify it.
  expect(getAppParameters(config(...settings))).toContain(`&frameEditorId=iframeEditor&${parameters}&parentOrigin=`)
})

test("all parameters are in the expected order, and their values can't add others", () => {
  // The "&" in `lang`, `key` and `loaderName` would start a new parameter if it weren't encoded.
  const full = config(
    { type: 'embedded', parentOrigin: 'file://' },
    { fileType: 'docx', key: 'k&1' },
    {
      lang: 'en&type=x',
      mode: 'editmerge',
      shardkey: 's1',
      customization: {
        loaderName: 'A & B',
        loaderLogo: 'https://a/logo.png',
        logo: { imageEmbedded: 'e.png', imageDark: 'd.png' },
        compactHeader: true,
        features: { tabBackground: { mode: 'toolbar' } },
        toolbar: false,
        uiTheme: 'theme dark',
        wordHeadingsColor: '#446995',
      },
    },
  )
  // Splitting at "&" yields one entry per parameter only if the values are encoded. The `shardkey`
  // parameter carries the document key 'k&1', and appears because 's1' differs from it. The tab
  // background 'toolbar' gains "-ls" because `change` isn't false, and the headings color loses
  // its "#".
  expect(getAppParameters(full).split('&')).toEqual([
    '?_dc=0',
    'lang=en%26type%3Dx',
    'customer=A%20%26%20B',
    'logo=https%3A%2F%2Fa%2Flogo.png',
    'headerlogo=e.png',
    'headerlogodark=d.png',
    'internal=true',
    'type=embedded',
    'frameEditorId=iframeEditor',
    'isForm=false',
    'compact=true',
    'tabBackground=toolbar-ls',
    'toolbar=false',
    'parentOrigin=file://',
    'uitheme=theme%20dark',
    'fileType=docx',
    'shardkey=k%261',
    'indexPostfix=_loader',
    'headingsColor=446995',
  ])
})
