/*
 * Tests the path of a comment from the engine to the screens and back. `startApplication` connects
 * a simple editor, the stores and a controller; the tests then raise engine callbacks on that
 * editor and look at the records in the comment store. Further tests cover the conversion of a
 * record to engine data, the rights that the comment screens offer, and the search for links in
 * comment texts.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { resetEngine } from '../../../../../engine/common/base/reset-engine'
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import { zyl_CCommentData } from '../../../../../engine/common/editor/comments/comment-data'
import { createStores } from '../services/application-services'
import { EditorHolder } from '../services/editor-api'
import type { MobileLocalStorage } from '../services/contracts'
import { NotificationEmitter } from '../services/notifications'
import type { AppOptionsStore } from '../stores/app-options-store'
import { buildCommentData } from './comment-records'
import { commentRights } from './comment-rights'
import { findLinks } from './comment-text-with-links'
import { CommentsController } from './comments-controller'

beforeEach(resetEngine)
afterAll(() => vi.unstubAllGlobals())

interface Setup {
  readonly config?: object
  readonly permissions?: object
  /** Whether the sheet protects its objects, and with them its comments. */
  readonly isLocked?: boolean
}

/**
 * Builds the application in the order that the controller needs: it subscribes first, then the
 * user is set up, and `engineCreated` comes last. `document:ready` is left to the tests, since it
 * is what makes the controller remember the current user as the owner.
 */
function startApplication({ config, permissions, isLocked }: Setup = {}) {
  // For presentations the controller skips the settings that show or hide comments when the
  // document is ready, so the editor needs no commands for them.
  vi.stubGlobal('editorType', 'pe')
  const editor = new NoteEditor()
  const editorApi = new EditorHolder<NoteEditor>()
  // Only this setup gives the editor a protected sheet; otherwise the command is not added.
  if (isLocked) Object.assign(editor, { zyl_getProtectedSheet: () => ({ zyl_getObjects: () => true }) })
  editorApi.set(editor)
  const storage = { getItem: () => null, getBool: () => true } as unknown as MobileLocalStorage
  const stores = createStores(storage)
  const notifications = new NotificationEmitter()
  const services = { notifications, editorApi, storage, stores } as never
  new CommentsController(services)
  stores.storeAppOptions.setConfigOptions({ user: { id: 'ann', name: 'Ann Lee' }, ...config })
  stores.storeAppOptions.setDocumentPermissions(permissions)
  stores.users.reset([
    {
      // Differs from the original id "ann", which is the one that comments store and the
      // controller uses for the owner.
      zyl_getId: () => 'ann1',
      // Read from the options on each call, so a setup that configures a user without an id gets
      // whatever id the store holds.
      zyl_getIdOriginal: () => stores.storeAppOptions.user.id,
      zyl_getUserName: () => 'Ann Lee',
      zyl_getColor: () => '#123456',
      zyl_getState: () => true,
      zyl_getView: () => false,
    },
  ])
  stores.users.setCurrentUser(stores.storeAppOptions.user.id)
  notifications.trigger('engineCreated', editor)
  return { editor, stores, notifications, services }
}

/**
 * The fixed UTC time "5" lets a test recognise the date after a conversion.
 */
function commentOf(id: string, userId: string, userName: string): zyl_CCommentData {
  return new zyl_CCommentData({ text: 'why?', userId, userName, utcTime: '5' }, id)
}

const ownOnly = { editCommentAuthorOnly: true, deleteCommentAuthorOnly: true }
const ann = ['ann', 'Ann Lee'] as const

// Without restrictions Bob's comment can be changed by Ann; with `ownOnly` only her own can. In
// the last two cases the comment has no user id, so the name decides: "Bob" is refused and "Ann
// Lee" accepted.
test.each<[author: readonly [string, string], setup: Setup, rights: readonly boolean[]]>([
  [['bob', 'Bob'], {}, [true, true]],
  [['bob', 'Bob'], { permissions: ownOnly }, [false, false]],
  [ann, { permissions: ownOnly }, [true, true]],
  // Other programs store no user ids.
  [['', 'Bob'], { permissions: ownOnly, config: { user: { name: 'Ann Lee' } } }, [false, false]],
  [['', 'Ann Lee'], { permissions: ownOnly, config: { user: { name: 'Ann Lee' } } }, [true, true]],
])('a comment by %j, opened with %j, has the rights [edit, delete] = %j', (author, setup, rights) => {
  const { editor, stores, notifications } = startApplication(setup)
  const written = () => stores.storeComments.collectionComments.map(({ editable, removable }) => [editable, removable])
  // Must precede the comments, because the owner is set here and passed on when each comment is
  // read.
  notifications.trigger('document:ready')
  editor.raise('zyl_onAddComments', [commentOf('7', ...author)])
  expect(written()).toEqual([rights])
})

test('a comment without a date stays without one when it is changed', () => {
  const { editor, stores, notifications } = startApplication()
  notifications.trigger('document:ready')
  editor.raise('zyl_onAddComments', [new zyl_CCommentData({ text: 'why?', userName: 'Bob' }, '7')])
  const [comment] = stores.storeComments.collectionComments
  // The record must keep the missing date as undefined. If it took the current time instead,
  // changing the comment would write a date into the document.
  expect(comment!.time).toBeUndefined()
  expect(buildCommentData(zyl_CCommentData, comment!).zyl_getHollowMereTime()).toBe('')
})

test('user groups decide whose comments are visible and editable, and comments are grouped by sheet', () => {
  const { editor, stores, notifications } = startApplication()
  // Each right has its own list of groups. Bob's team may be viewed and edited but not removed,
  // Cid without a group may be viewed and removed but not edited, and Dan's board is in no list,
  // so his comment is hidden.
  UserInfoParser.setAuthorGroups({ commentGroups: { view: ['', 'team'], edit: ['team'], remove: [''] } })
  notifications.trigger('document:ready')
  const authors = [UserInfoParser.storedName('team', 'Bob'), 'Cid', UserInfoParser.storedName('board', 'Dan')]
  // The group name is the part before the last underscore, so "sheet1_2_5" belongs to "sheet1_2".
  const ids = ['sheet3_7', 'sheet1_2_5', 'doc_2']
  editor.raise(
    'zyl_onAddComments',
    ids.map((id, i) => commentOf(id, '', authors[i]!)),
  )
  const { storeComments } = stores
  expect(
    storeComments.groupCollectionComments.map(({ groupName, parsedName, editable, removable, hide }) => {
      return [groupName, parsedName, editable, removable, hide]
    }),
  ).toEqual([
    ['sheet3', 'Bob', true, false, false],
    ['sheet1_2', 'Cid', false, true, false],
    ['doc', 'Dan', false, false, true],
  ])
  notifications.trigger('comments:filterchange', ['doc', 'sheet3'])
  expect(storeComments.groupCollectionFilter).toHaveLength(2)
})

test('the store follows changes of a comment, and its record can be converted back to a comment for the engine', () => {
  const { editor, stores } = startApplication()
  const { storeComments } = stores
  const comment = commentOf('7', ...ann)
  comment.zyl_addReply(commentOf('', 'bob', 'Bob'))
  // Unlike the callback for several comments, this one also makes the new comment the shown one,
  // which is why `showComments` has a record.
  editor.raise('zyl_onAddComment', '7', comment)
  // Taken before the change and checked after it, so the store has to update this same record
  // instead of replacing it. A view that holds the record relies on that.
  const [record] = storeComments.showComments
  comment.zyl_putText('so')
  editor.raise('zyl_onChangeCommentData', '7', comment)
  expect([record?.comment, record?.userColor]).toEqual(['so', '#123456'])
  const built = buildCommentData(zyl_CCommentData, record!)
  expect([built.zyl_getText(), built.zyl_getUserId(), built.zyl_getHollowMereTime()]).toEqual(['so', 'ann', '5'])
  expect(built.zyl_getReply(0)?.zyl_getUserName()).toBe('Bob')
  // A removed comment must leave both lists, or the panel for the selection would go on showing
  // it.
  editor.raise('zyl_onRemoveComment', '7')
  expect([storeComments.showComments, storeComments.collectionComments]).toEqual([[], []])
})

const { ReadOnly, TrackedChanges, Comments } = c_oZylEDocProtect
/**
 * Returns a function that protects the document in the given way, to be run once the application
 * has started.
 */
const protectedFor = (type: number) => (options: AppOptionsStore) => {
  options.setProtection(true)
  options.setTypeProtection(type)
}

/** The rights are: change comments, change replies, see the button for replies, use that button. */
test.each<[name: string, setup: Setup, prepare: (options: AppOptionsStore) => void, rights: readonly boolean[]]>([
  ['in an editor without restrictions', {}, () => {}, [true, true, true, true]],
  [
    'with permission only to comment',
    { permissions: { edit: false, comment: true } },
    () => {},
    [true, true, true, true],
  ],
  ['in view mode', { config: { mode: 'view' } }, () => {}, [false, false, false, true]],
  ['without permission to comment', { permissions: { comment: false } }, () => {}, [false, false, false, true]],
  ['on a protected sheet', { isLocked: true, permissions: ownOnly }, () => {}, [false, true, true, false]],
  ['in a text protected against all changes', {}, protectedFor(ReadOnly), [false, false, true, false]],
  ['in a text protected against all changes but comments', {}, protectedFor(Comments), [true, true, true, true]],
  ['in a text whose changes must be tracked', {}, protectedFor(TrackedChanges), [true, true, true, true]],
  [
    'in such a text that is open for reading',
    {},
    options => {
      // Protection that asks for tracked changes leaves all rights in place, as the case above
      // shows; the viewer mode added here is what takes them away.
      protectedFor(TrackedChanges)(options)
      options.changeViewerMode(true)
    },
    [false, false, true, false],
  ],
])('%s, the comment screens offer only what is allowed', (_name, setup, prepare, rights) => {
  const { stores, services } = startApplication(setup)
  prepare(stores.storeAppOptions)
  // Works out the rights anew on each call, so the second call sees the changed display mode.
  const offered = () => {
    const { mayChangeComments, mayChangeReplies, showsAddReply, mayAddReply } = commentRights(services)
    return [mayChangeComments, mayChangeReplies, showsAddReply, mayAddReply]
  }
  expect(offered()).toEqual(rights)
  // Replies can still be changed in a preview of the final text.
  stores.storeReview.changeDisplayMode('final')
  // Only the right to change comments is lost; the other three must stay as the table gives them.
  expect(offered()).toEqual([false, ...rights.slice(1)])
})

// Full stops and commas after an address stay outside the link. In the last text the mail address
// lies within a web address that was found earlier, so it does not become a second link.
test.each([
  ['See www.example.com.', ['www.example.com=http://www.example.com']],
  ['10.0.0.1:80/a, or HTTPS://a.b', ['10.0.0.1:80/a=http://10.0.0.1:80/a', 'HTTPS://a.b=HTTPS://a.b']],
  [
    'ann@example.com & mailto:b@example.com',
    ['ann@example.com=mailto:ann@example.com', 'mailto:b@example.com=mailto:b@example.com'],
  ],
  ['http://a.example/?to=b@example.com', ['http://a.example/?to=b@example.com=http://a.example/?to=b@example.com']],
])('finds the links in %j', (text, links) => {
  expect(findLinks(text).map(({ start, end, address }) => `${text.slice(start, end)}=${address}`)).toEqual(links)
})

test('host names are not recognised as links in a text of more than 1000 characters that contains a very long word', () => {
  // The text has 16 + 1000 = 1016 characters and a word of more than 255, so both conditions for
  // skipping the search for host names are met.
  expect(findLinks(`www.example.com ${'x'.repeat(1000)}`)).toEqual([])
})
