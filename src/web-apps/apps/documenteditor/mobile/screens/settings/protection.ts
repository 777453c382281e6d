import {
  c_oZylEDocProtect,
  type DocumentProtectionType,
} from '../../../../../../engine/common/base/constants/document-protection'
import { c_oZylRestrictionType } from '../../../../../../engine/common/base/constants/restriction-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { applyProtection, showProtection } from '../../controller/document-protection'
import { wordEditorOf } from '../../controller/word-document'

/** Protects the document and returns whether that succeeded. If the engine refuses, nothing changes. */
export async function protect(
  services: ApplicationServices,
  type: DocumentProtectionType,
  password: string,
): Promise<boolean> {
  const { stores, mainPanels } = services
  const { storeAppOptions } = stores
  const editor = wordEditorOf(services)
  if (!editor || !(await editor.zyl_changeProtection(type, password))) return false
  const wasViewer = storeAppOptions.isViewer
  showProtection(type, storeAppOptions)
  const { View, None } = c_oZylRestrictionType
  if (type !== c_oZylEDocProtect.TrackedChanges) {
    storeAppOptions.changeViewerMode(true)
    editor.zyl_addRestriction(View)
  } else if (!wasViewer) {
    editor.zyl_removeRestriction(View)
    editor.zyl_addRestriction(None)
  }
  mainPanels.closeOptions('settings')
  return true
}

/**
 * Removes the protection with all its restrictions, and returns whether that succeeded. A wrong password changes
 * nothing; the engine reports it.
 */
export async function unprotect(services: ApplicationServices, password: string): Promise<boolean> {
  const { stores, mainPanels } = services
  const { storeAppOptions } = stores
  const editor = wordEditorOf(services)
  if (!editor) return false
  const { None } = c_oZylEDocProtect
  // The restrictions would also refuse the command that removes the protection. Until this command has succeeded, the
  // protection itself still prevents changes.
  const restrictions = editor.zyl_getRestrictions()
  editor.zyl_setRestriction(c_oZylRestrictionType.None)
  if (!(await editor.zyl_changeProtection(None, password))) {
    editor.zyl_setRestriction(restrictions)
    return false
  }
  applyProtection(editor, None, storeAppOptions)
  mainPanels.closeOptions('settings')
  return true
}
