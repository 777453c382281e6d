/*
 * Checks that a document's protection and a user's permissions together give the right result,
 * both in the engine and on the screens. The first test runs a table of cases against the engine
 * alone. The second combines configurations, users and protections and compares what the screens
 * offer with what the engine permits.
 */
import { expect, test, vi } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { restrictEditor } from '../../../common/mobile/main/document-opening'
import { appRights } from '../../../common/mobile/stores/app-rights'
import { AppOptionsStore } from '../../../common/mobile/stores/app-options-store'
import { applyProtection, applyRestrictions } from './document-protection'

const commenter = { edit: false, comment: true }
const filler = { edit: false, fillForms: true }

// With Comments, a user who may only fill in forms ends up with nothing, because protection and
// permissions must both allow an effect.
test.each<[protection: keyof typeof c_oZylEDocProtect, permissions: object, allowed: string[]]>([
  ['None', {}, ['comment', 'fillForm', 'edit']],
  ['None', { ...commenter, ...filler }, ['comment', 'fillForm']],
  ['None', filler, ['fillForm']],
  ['ReadOnly', {}, []],
  ['Comments', {}, ['comment']],
  ['Comments', filler, []],
  ['Forms', {}, ['fillForm']],
  ['Forms', commenter, []],
  ['TrackedChanges', {}, []],
])(
  'with protection %s, a user with the permissions %j keeps only the rights %j',
  (protection, permissions, allowed) => {
    const editor = new NoteEditor()
    const rights = appRights({}, permissions)
    restrictEditor(editor, rights)
    applyRestrictions(editor, c_oZylEDocProtect[protection], rights)
    // The filter keeps this order, so the expected lists in the table must use it too.
    const effects = ['comment', 'fillForm', 'edit'] as const
    expect(effects.filter(effect => editor.permits(effect))).toEqual(allowed)
  },
)

const users = [{}, { edit: false }, { edit: false, review: true }, commenter, filler, { ...commenter, ...filler }]
const configurations = [{ mode: 'edit' }, { mode: 'view' }]

test('the screens offer to change the text exactly when the engine allows it', () => {
  vi.stubGlobal('editorType', 'de')
  const offers = configurations.flatMap(configuration =>
    users.flatMap(permissions =>
      Object.values(c_oZylEDocProtect).map(protection => {
        // Each combination gets a new editor and new options, so no restriction carries over from
        // the one before.
        const [editor, options] = [new NoteEditor(), new AppOptionsStore()]
        options.setConfigOptions(configuration)
        options.setDocumentPermissions(permissions)
        restrictEditor(editor, options)
        // Mirrors the main controller, which applies no protection for a user who can only read.
        if (options.isEdit || options.isRestrictedEdit) applyProtection(editor, protection, options)
        return { configuration, permissions, protection, isOffered: options.canEditText, isLet: editor.permits('edit') }
      }),
    ),
  )
  // Comparing the mismatches with an empty list makes a failure show the combinations concerned.
  expect(offers.filter(({ isOffered, isLet }) => isOffered !== isLet)).toEqual([])
  // A user who may only review can write, too, because the changes are recorded.
  const { None } = c_oZylEDocProtect
  const writers = offers.filter(({ isOffered }) => isOffered)
  // The configuration isn't part of a pair, so a pair would appear twice if both configurations
  // let that user write.
  expect(writers.map(({ permissions, protection }) => [permissions, protection])).toEqual([
    [{}, None],
    [{ edit: false, review: true }, None],
  ])
})
