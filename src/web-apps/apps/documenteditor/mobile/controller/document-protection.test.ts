import { expect, test } from 'vitest'
import { NoteEditor } from '../../../../../../test/note-editor'
import { c_oZylEDocProtect } from '../../../../../engine/common/base/constants/document-protection'
import { restrictEditor } from '../../../common/mobile/main/document-opening'
import { appRights } from '../../../common/mobile/stores/app-rights'
import { applyRestrictions } from './document-protection'

const commenter = { edit: false, comment: true }
const filler = { edit: false, fillForms: true }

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
])('protection %s leaves a user with %o', (protection, permissions, allowed) => {
  const editor = new NoteEditor()
  const rights = appRights({}, permissions)
  restrictEditor(editor, rights)
  applyRestrictions(editor, c_oZylEDocProtect[protection], rights)
  const effects = ['comment', 'fillForm', 'edit'] as const
  expect(effects.filter(effect => editor.permits(effect))).toEqual(allowed)
})
