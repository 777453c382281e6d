/*
 * Turns the type of a document's protection and the user's rights into engine restrictions and
 * into state for the screens. describeProtection reads the type from the editor, and
 * applyProtection passes it on to the screens first and then to the engine. The two halves can
 * also be used alone, for example when only the screens have to follow a change.
 */
import {
  c_oZylEDocProtect,
  type DocumentProtectionType,
} from '../../../../../engine/common/base/constants/document-protection'
import { c_oZylRestrictionType } from '../../../../../engine/common/base/constants/restriction-type'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { AppOptionsStore } from '../../../common/mobile/stores/app-options-store'
import type { AppRights } from '../../../common/mobile/stores/app-rights'

/** Command of editors whose documents can be protected. */
interface ProtectedDocument {
  zyl_getDocumentProtection(): { zyl_getEditType(): DocumentProtectionType } | undefined
}

const isProtectable = (editor: object): editor is ProtectedDocument => 'zyl_getDocumentProtection' in editor

export interface DocumentProtection {
  readonly type: DocumentProtectionType
  readonly isReadOnly: boolean
  readonly isCommentsOnly: boolean
  readonly isReviewOnly: boolean
  readonly isFormsOnly: boolean
  readonly isTrackedChanges: boolean
}

/**
 * An editor without the protection command, or one that returns no protection, is described with
 * the type None.
 */
export function describeProtection(editor: EditorBase): DocumentProtection {
  const protection = isProtectable(editor) ? editor.zyl_getDocumentProtection() : undefined
  const type = protection?.zyl_getEditType() ?? c_oZylEDocProtect.None
  const isTrackedChanges = type === c_oZylEDocProtect.TrackedChanges
  return {
    type,
    isReadOnly: type === c_oZylEDocProtect.ReadOnly,
    isCommentsOnly: type === c_oZylEDocProtect.Comments,
    isReviewOnly: isTrackedChanges,
    isFormsOnly: type === c_oZylEDocProtect.Forms,
    isTrackedChanges,
  }
}

/** Restricts the screens and the engine to what the document's protection and the user's rights allow. */
export function applyProtection(editor: EditorBase, type: DocumentProtectionType, options: AppOptionsStore): void {
  showProtection(type, options)
  applyRestrictions(editor, type, options)
  // The viewer mode is read back from the engine's flags, so this must come after
  // applyRestrictions.
  options.changeViewerMode(Boolean(editor.zyl_getRestrictions() & c_oZylRestrictionType.View))
}

/** Updates only the screens for a protection, and not the engine. */
export function showProtection(type: DocumentProtectionType, options: AppOptionsStore): void {
  options.setProtection(type !== c_oZylEDocProtect.None)
  options.setTypeProtection(type)
}

/** Makes the engine reject what the document's protection or the user's rights forbid. */
export function applyRestrictions(editor: EditorBase, type: DocumentProtectionType, rights: AppRights): void {
  const { None, View, OnlyComments, OnlyForms } = c_oZylRestrictionType
  const { canComments, canFillForms, isRestrictedEdit, isEdit } = rights
  if (type === c_oZylEDocProtect.ReadOnly) {
    editor.zyl_setRestriction(View)
  } else if (type === c_oZylEDocProtect.Comments) {
    // The protection can't grant a right: a user who may not comment gets View here, even if he
    // may fill in forms.
    editor.zyl_setRestriction(canComments ? OnlyComments : View)
  } else if (type === c_oZylEDocProtect.Forms) {
    // The same rule holds for forms.
    editor.zyl_setRestriction(canFillForms ? OnlyForms : View)
  } else if (isRestrictedEdit) {
    if (canComments) editor.zyl_setRestriction(OnlyComments)
    // This adds to the restriction instead of replacing it, so a user with both rights can comment
    // and fill in forms. With neither right, the restriction set earlier stays.
    if (canFillForms) editor.zyl_addRestriction(OnlyForms)
  } else {
    // TrackedChanges also arrives here, so a user with full editing rights gets View under it.
    editor.zyl_setRestriction(isEdit && type === c_oZylEDocProtect.None ? None : View)
  }
}
