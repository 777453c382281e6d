/*
 * Checks how a store's file information, the page's query parameters and the server's settings
 * become one editor configuration. Most cases go through `configFor`, which fills in a minimal set
 * of data and stub handlers, so a case names only the values it is about. The tables cover
 * permissions and event handlers, one larger case covers the order in which the sources override
 * each other, and the last tests call the address, folder and merge helpers directly.
 */
import { expect, test, vi } from 'vitest'
import { createEditorConfig, getWopiFileUrl, getWopiFolder, mergeDeep, type WopiEventHandlers } from './wopi-config'
import type { FileInfo, QueryParams, WopiData } from './wopi-data'

const eventNames = [
  'onAppReady',
  'onDownloadAs',
  'onError',
  'onOutdatedVersion',
  'onDocumentStateChange',
  'onRequestEditRights',
  'onRequestSaveAs',
  'onRequestClose',
  'onRequestRename',
  'onRequestSharingSettings',
  'onRequestHistory',
  'onRequestInsertImage',
] as const

/**
 * `rest` can replace the defaults in `data`, such as `docsApiConfig`, but not the file information
 * or query parameters, which are spread in after it. A case that gives no `BaseFileName` gets
 * "Plan.odt".
 */
function configFor(fileInfo: FileInfo, queryParams: QueryParams = {}, rest: Partial<WopiData> = {}) {
  // Each event gets a stub, so a handler missing from the result was filtered out by the code
  // under test and not forgotten here.
  const handlers = Object.fromEntries(eventNames.map(name => [name, vi.fn()])) as unknown as WopiEventHandlers
  // The "&" in the token shows whether it is percent-encoded in the document's address, where it
  // would otherwise begin another parameter.
  const userAuth = { wopiSrc: 'https://store/files/1', access_token: 'a&b', userSessionId: 's', mode: 'edit' }
  const data = { key: 'k', documentType: 'word', token: 't', docsApiConfig: {}, userAuth, ...rest }
  return createEditorConfig({ ...data, fileInfo: { BaseFileName: 'Plan.odt', ...fileInfo }, queryParams }, handlers)
}

/**
 * Permissions of a user without any rights, on which each row of the table puts its differences.
 * `review` is absent because it is undefined for such a user, and merging skips undefined values.
 */
const readerPermissions = { edit: false, comment: false, fillForms: false, copy: true, print: true, chat: true }

test.each<[rights: string, fileInfo: FileInfo, queryParams: QueryParams, permissions: object]>([
  ['a reader', {}, {}, {}],
  ['a writer', { UserCanWrite: true }, {}, { edit: true, comment: true, fillForms: true }],
  ['a read-only file', { UserCanWrite: true, ReadOnly: true }, {}, {}],
  ['a commentator', { UserCanWrite: true, UserCanOnlyComment: true }, {}, { review: false, comment: true }],
  ['a form to submit', { UserCanWrite: true }, { formsubmit: '1' }, { fillForms: true }],
  ['a reviewer', { UserCanReview: true }, {}, { review: true }],
  ['a reviewer in a store without reviews', { UserCanReview: true, SupportsReviewing: false }, {}, { review: false }],
  [
    'a file that must not be copied or printed',
    { CopyPasteRestrictions: 'BlockAll', HidePrintOption: true },
    {},
    { copy: false, print: false },
  ],
  [
    'a file whose content must stay in the document, without a chat',
    { CopyPasteRestrictions: 'CurrentDocumentOnly' },
    { dchat: '1' },
    { copy: false, chat: false },
  ],
])('sets the permissions for %s', (_rights, fileInfo, queryParams, permissions) => {
  // The whole object is compared, so a right that a row grants by accident fails the test too.
  expect(configFor(fileInfo, queryParams).document?.permissions).toEqual({ ...readerPermissions, ...permissions })
})

// Several rows hold a near miss: `SupportsRename` without `UserCanRename` gives no rename handler,
// and `UserCanNotWriteRelative` cancels the saving of copies that `SupportsUpdate` would allow.
// `UserCanWrite` alone is enough for `onRequestSaveAs`.
test.each<[fileInfo: FileInfo, events: string[]]>([
  [{}, []],
  [{ SupportsRename: true, FileVersionUrl: 'https://store/versions' }, ['onRequestHistory']],
  [
    { SupportsRename: true, UserCanRename: true, EnableInsertRemoteImage: true },
    ['onRequestRename', 'onRequestInsertImage'],
  ],
  [{ SupportsUpdate: true, UserCanNotWriteRelative: true, ClosePostMessage: true }, ['onRequestClose']],
  [{ UserCanWrite: true, EditNotificationPostMessage: true }, ['onDocumentStateChange', 'onRequestSaveAs']],
  [
    { HostEditUrl: 'https://store/edit', FileSharingPostMessage: true },
    ['onRequestEditRights', 'onRequestSharingSettings'],
  ],
])('only requests that the store supports have a handler: %j', (fileInfo, events) => {
  const always = ['onAppReady', 'onDownloadAs', 'onError', 'onOutdatedVersion']
  // Both lists are sorted because only the set of handlers matters, not their order.
  expect(Object.keys(configFor(fileInfo).events ?? {}).sort()).toEqual([...always, ...events].sort())
})

test("the store's information completes and overrides the configuration of the server", () => {
  const docsApiConfig = {
    type: 'desktop',
    editorConfig: { customization: { about: false, help: false, uiTheme: 'theme-night' }, lang: 'fr' },
  }
  // Each value tries one rule: the length 0 falls back to 250, theme "3" is unknown and leaves the
  // server's theme in place, and `mobile` replaces the server's "desktop". The path in `title`
  // supplies only the folder "plans".
  const config = configFor(
    { FileExtension: '.DOCX', UserId: 'u', UserFriendlyName: 'Ann', FileNameMaxLength: 0 },
    { mobile: '1', ui: 'de-DE', thm: '3', title: '/team/plans/Plan.odt' },
    { docsApiConfig },
  )
  expect(config).toMatchObject({
    type: 'mobile',
    width: '100%',
    document: {
      title: 'Plan.odt',
      fileType: 'docx',
      url: 'https://store/files/1/contents?access_token=a%26b',
      info: { folder: 'plans' },
    },
    editorConfig: {
      lang: 'de-DE',
      user: { id: 'u', name: 'Ann' },
      customization: { about: false, help: false, uiTheme: 'theme-night', close: { visible: false } },
      coEditing: { mode: 'fast', change: false },
      wopi: { FileNameMaxLength: 250, WOPISrc: 'https://store/files/1', UserSessionId: 's' },
    },
  })
  // The empty name must be written, since merging skips only undefined values.
  expect(configFor({ IsAnonymousUser: true, UserFriendlyName: 'Ann' }).editorConfig?.user?.name).toBe('')
})

test('addresses and folder names come from the first source that has them', () => {
  const auth = { wopiSrc: 'w', access_token: 't' }
  expect(getWopiFileUrl({ FileUrl: 'f', TemplateSource: 's' }, auth)).toBe('f')
  expect(getWopiFileUrl({ TemplateSource: 's' }, auth)).toBe('s')
  expect(getWopiFolder({ BreadcrumbFolderName: 'Shared' }, { title: 'a/b' })).toBe('Shared')
  // Splitting "Plan" leaves no second-to-last part and "/Plan" leaves an empty one, so both give
  // undefined.
  expect(['Plan', '/Plan', 'a/Plan'].map(title => getWopiFolder({}, { title }))).toEqual([undefined, undefined, 'a'])
})

test('merging includes nested sections, but never changes prototypes', () => {
  // The source is parsed from text because `JSON.parse` creates an ordinary own key named
  // `__proto__`, while an object literal would set the prototype instead.
  const source = JSON.parse('{"a":{"b":2,"list":[3]},"new":{"c":1},"__proto__":{"hacked":true}}')
  expect(mergeDeep({ a: { b: 1, kept: 0, list: [1, 2] } }, source)).toEqual({
    a: { b: 2, kept: 0, list: [3] },
    new: { c: 1 },
  })
  expect(Object.hasOwn(Object.prototype, 'hacked')).toBe(false)
})
