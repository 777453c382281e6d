import { describe, expect, test, vi } from 'vitest'
import type { EngineUser } from '../../../../../engine/common/editor/co-editing-session'
import { appRights } from './app-rights'
import { AppOptionsStore } from './app-options-store'
import { type CommentRecord, CommentsStore, type ReplyRecord } from './comments-store'
import { DocumentInfoStore } from './document-info-store'
import { UsersStore } from './users-store'

describe('rights', () => {
  const all = { isEdit: true, canReview: true, canComments: true, canFillForms: true, isViewer: false }
  const none = { isEdit: false, canReview: false, canComments: false, canFillForms: false, isViewer: true }
  test.each<[config: unknown, permissions: unknown, rights: object]>([
    [undefined, null, all],
    [{ mode: 'edit' }, { edit: true, review: false }, { ...all, canReview: false, isReviewOnly: false }],
    [{ mode: 'view' }, { edit: true, comment: true }, none],
    [{}, { edit: false }, { ...none, isRestrictedEdit: false }],
    [
      {},
      { edit: false, review: true },
      { isEdit: false, isReviewOnly: true, isRestrictedEdit: false, isViewer: false },
    ],
    [{}, { edit: false, comment: true }, { canComments: true, isRestrictedEdit: true, isViewer: false }],
    [{}, { edit: false, fillForms: true }, { canFillForms: true, isRestrictedEdit: true, isReviewOnly: false }],
    [{ customization: { editCommentAuthorOnly: true } }, { print: false }, { canEditComments: false, canPrint: false }],
    [
      { customization: { deleteCommentAuthorOnly: false } },
      { deleteCommentAuthorOnly: true },
      { canDeleteComments: false },
    ],
  ])('follow from the configuration %j and the permissions %j', (config, permissions, rights) => {
    expect(appRights(config, permissions)).toMatchObject(rights)
  })

  test('an invalid configuration leaves the default values', () => {
    const options = new AppOptionsStore()
    for (const config of [null, 'text', { customization: [], user: 5, lang: {}, wopi: 'x' }]) {
      options.setConfigOptions(config, { textAnonymous: 'Anonymous' })
      expect(options).toMatchObject({
        lang: 'en',
        user: { id: '', name: 'Anonymous' },
        customization: {},
        isEdit: true,
      })
    }
    options.setConfigOptions({ canRename: true, customization: { logo: {} }, region: 1033 })
    expect(options).toMatchObject({ canRename: true, canUseHistory: false, canBranding: true, region: '1033' })
  })
})

test.each([
  ['de_DE', 'de-DE'],
  ['zh_CN_#Hans', 'zh-CN'],
  ['pt-br', 'pt-BR'],
  ['C', 'en'],
])('the language %s of a phone becomes the language tag %s', (lang, expected) => {
  const options = new AppOptionsStore()
  options.setConfigOptions({ lang })
  expect(options.lang).toBe(expected)
})

const user = (id: string, idOriginal: string, { name = idOriginal, view = false, state = true } = {}): EngineUser => ({
  zyl_getId: () => id,
  zyl_getIdOriginal: () => idOriginal,
  zyl_getUserName: () => name,
  zyl_getColor: () => '',
  zyl_getState: () => state,
  zyl_getView: () => view,
})

test('users who edit are listed once, with the current user first', () => {
  const store = new UsersStore()
  store.reset(new Map([user('1', 'ann'), user('2', 'bob'), user('3', 'ann')].map(each => [each.zyl_getId(), each])))
  store.addUser(user('4', 'eve', { view: true }))
  store.addUser(user('5', 'tom', { state: false }))
  store.setCurrentUser('bob')
  store.setCurrentUser('nobody')
  expect(store.editUsers.map(({ idOriginal, count }) => `${idOriginal} ${count}`)).toEqual(['bob 1', 'ann 2'])
  store.connection(user('2', 'bob', { view: true }))
  store.connection(user('6', 'kim', { name: 'Guests\u2063Kim Lee' }))
  expect(store.editUsers.map(({ name, initials }) => `${name} ${initials}`)).toEqual(['ann A', 'Kim Lee KL'])
  expect(['Anna Maria (Guest)', 'Anna', 'Anna '].map(name => store.getInitials(name))).toEqual(['AM', 'A', 'A'])
})

const comment = (uid: string, groupName?: string) => ({ uid, groupName, comment: uid }) as CommentRecord

test.each([
  ['de', ['quoting', 'answered', 'empty', 'old']],
  ['pdfe', ['quoting', 'answered', 'old']],
])('the newest comment is listed first, and empty ones only outside of PDF files: %s', (editorType, uids) => {
  vi.stubGlobal('editorType', editorType)
  const store = new CommentsStore()
  const add = (uid: string, fields: Partial<CommentRecord>) =>
    store.addComment({ uid, comment: '', quote: '', replies: [], ...fields } as unknown as CommentRecord)
  add('old', { comment: 'Why?', time: 1 })
  add('empty', { time: 2 })
  add('answered', { replies: [{ reply: 'Yes' } as ReplyRecord], time: 3 })
  add('quoting', { quote: 'Text', time: 4 })
  expect(store.listed.map(({ uid }) => uid)).toEqual(uids)
})

test('comments are found, changed and removed, with or without a group', () => {
  const store = new CommentsStore()
  for (const each of [comment('a', 'x'), comment('b', 'y'), comment('c', 'x'), comment('d')]) store.addComment(each)
  const uids = (comments: CommentRecord[] | false) => comments && comments.map(({ uid }) => uid)
  expect(uids(store.groupCollectionFilter)).toBe(false)
  store.changeFilter(['y', 'x'])
  expect(uids(store.groupCollectionFilter)).toEqual(['b', 'a', 'c'])

  store.changeShowComment(['c', 'none', 'd'])
  store.changeComment('c', { ...comment('other'), comment: 'changed' })
  expect(store.showComments.map(({ uid, comment }) => `${uid} ${comment}`)).toEqual(['c changed', 'd d'])
  store.removeComment('c')
  expect([uids(store.showComments), uids(store.groupCollectionComments)]).toEqual([['d'], ['a', 'b']])

  store.openEditComment(true, comment('a'))
  store.openEditComment(true, comment('b'))
  expect(store.currentComment?.uid).toBe('a')
  store.openEditComment(false)
  expect(store.currentComment).toBe(null)
})

test('counts that the engine does not know yet keep their last value', () => {
  const store = new DocumentInfoStore()
  const statistics = (pages: number, words: number) => ({
    get_PageCount: () => pages,
    get_WordsCount: () => words,
    get_ParagraphCount: () => -1,
    get_SymbolsCount: () => -1,
    get_SymbolsWSCount: () => -1,
  })
  store.changeCount(statistics(3, 100))
  store.changeCount(statistics(-1, 0))
  store.changeCount(undefined)
  expect(store.infoObj).toMatchObject({ pageCount: 3, wordsCount: 0, symbolsCount: 0 })
})
