/** Functions that pass the host's description of a document to the engine and to the stores. */

import { c_oZylRestrictionType } from '../../../../../engine/common/base/constants/restriction-type'
import { type AuthorGroups, UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { OpenDocumentData } from '../../../../../engine/common/editor/document-io/open-document'
import type { Stores } from '../services/application-services'
import type { AppRights } from '../stores/app-rights'
import { member, textMember } from '../utils/read-member'

/**
 * Copies the host's description of a document to the stores, and returns what the engine needs to open the document.
 */
export function describeDocument(doc: unknown, { storeAppOptions, storeDocumentInfo }: Stores): OpenDocumentData {
  const field = (name: string) => textMember(doc, name) ?? ''
  const [fileKey, instanceId] = ['fileKey', 'instanceId'].map(name => textMember(doc, 'referenceData', name))
  const document = {
    url: field('url'),
    key: field('key'),
    fileType: field('fileType'),
    title: field('title'),
    referenceData: { fileKey, instanceId },
  }
  storeAppOptions.setDocumentPermissions(member(doc, 'permissions'), document.key)
  storeAppOptions.setForm(Boolean(member(doc, 'isForm')))
  UserInfoParser.setAuthorGroups(authorGroups(member(doc, 'permissions')))
  storeDocumentInfo.setDataDoc({ title: document.title, fileType: document.fileType })
  const { id, name, group } = storeAppOptions.user
  const callbackUrl = textMember(storeAppOptions.config, 'callbackUrl') ?? ''
  return { doc: document, user: { id, name: UserInfoParser.storedName(group, name) }, callbackUrl }
}

/**
 * Returns the groups of users whose reviews and comments the user may see and change. A missing or invalid list allows
 * all.
 */
function authorGroups(permissions: unknown): AuthorGroups {
  const groups = (...path: readonly string[]) => {
    const names = member(permissions, ...path)
    return Array.isArray(names) && names.every(name => typeof name === 'string') ? names : undefined
  }
  const [reviewGroups, view, edit, remove] = [
    groups('reviewGroups'),
    ...['view', 'edit', 'remove'].map(right => groups('commentGroups', right)),
  ]
  return {
    ...(reviewGroups && { reviewGroups }),
    commentGroups: { ...(view && { view }), ...(edit && { edit }), ...(remove && { remove }) },
  }
}

/** Forbids in the engine, too, what the screens hide because of the user's rights. */
export function restrictEditor(editor: DocumentEditor, rights: AppRights): void {
  const { None, View, OnlyComments, OnlyForms } = c_oZylRestrictionType
  const { isEdit, isReviewOnly, canComments, canFillForms, canCopy } = rights
  editor.isCopyingAllowed = canCopy
  editor.isReviewOnly = isReviewOnly
  editor.withholdRights([...(canComments ? [] : ['comment' as const]), ...(canFillForms ? [] : ['fillForm' as const])])
  editor.zyl_setRestriction(isEdit || canComments || canFillForms ? None : View)
  if (isEdit) return
  if (canComments) editor.zyl_addRestriction(OnlyComments)
  if (canFillForms) editor.zyl_addRestriction(OnlyForms)
}
