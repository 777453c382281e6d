import { c_oZylEDocProtect, type DocumentProtectionType } from '../../common/base/constants/document-protection'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { HashAlgorithm, hashAlgorithmName } from '../../common/base/hashes/hash-algorithms'
import {
  computePasswordHashes,
  createSalt,
  documentPasswordKey,
  passwordMatches,
} from '../../common/base/password-hash'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { ActionFlag, finishAction, startAction } from '../document/actions'
import { keepCursorEditable } from '../document/commands/editable-places'
import { DocumentAction } from '../document/document-dfh'
import { CDocProtect, setProtection, type CDocProtectProps } from '../document/document-protection'
import { outsidePreview } from '../document/review/review-display'
import { trackChanges } from '../text/props/track-changes-state'
import { WordEditor } from './word-editor'

/** Hash algorithm for new passwords. */
const algorithm = 'SHA-512'
/** Number of hash rounds for new passwords. */
const spinCount = 100_000

/** Names of hash algorithms, by the numbers that other programs store in `legacyAlgorithm`. */
const legacyAlgorithms: ReadonlyMap<number | undefined, string> = new Map([
  [1, 'MD2'],
  [2, 'MD4'],
  [3, 'MD5'],
  [4, 'SHA-1'],
  [6, 'RIPEMD-128'],
  [7, 'RIPEMD-160'],
  [12, 'SHA-256'],
  [13, 'SHA-384'],
  [14, 'SHA-512'],
])

const protectionCommands = {
  /**
   * Returns a copy of the protection, which can be changed and passed to `zyl_setDocumentProtection`. Undefined if the
   * document isn't protected.
   */
  zyl_getDocumentProtection(editor: WordEditor): CDocProtect | undefined {
    const { protection } = editor.document
    return protection.editType === c_oZylEDocProtect.None ? undefined : protection.copy()
  },

  /**
   * Does the same as `zyl_setDocumentProtection`, for screens that only know the kind of protection and the password.
   */
  zyl_changeProtection(editor: WordEditor, type: DocumentProtectionType, password: string): Promise<boolean> {
    const newProtection = editor.document.protection.copy()
    newProtection.zyl_setEditType(type)
    newProtection.zyl_setPassword(password)
    return editor.zyl_setDocumentProtection(newProtection)
  },

  /**
   * Protects the document, or removes the protection if the password is right. Returns false if the password is wrong
   * or the user has no right to change the document.
   */
  async zyl_setDocumentProtection(editor: WordEditor, newProtection: CDocProtect): Promise<boolean> {
    const { document } = editor
    const { protection } = document
    const { password = '' } = newProtection
    newProtection.password = undefined
    if (!editor.hasRight('edit') || editor.isReviewOnly) {
      editor.refuse()
      return false
    }
    const isProtected = protection.editType !== c_oZylEDocProtect.None
    if (isProtected && !(await isPassword(protection.props, password))) {
      editor.reportError(c_oZylError.ID.PasswordWrongError)
      return false
    }
    const props = newProtection.props.copy()
    props.hashAlgorithm = props.hashValue = props.saltValue = props.spinCount = props.legacyAlgorithm = undefined
    if (password !== '' && props.isEnforced) {
      const salt = createSalt()
      const [hash] = await computePasswordHashes([{ password, salt, spinCount, algorithm }])
      Object.assign(props, { hashAlgorithm: HashAlgorithm[algorithm], hashValue: hash, saltValue: salt, spinCount })
    }
    // Another document may have been opened while the password was hashed.
    if (document !== editor.document) return false
    outsidePreview(document, () => {
      startAction(document, DocumentAction.Protection, undefined, ActionFlag.All)
      try {
        setProtection(document, props.share(), trackChanges.userId)
      } finally {
        finishAction(document)
      }
    })
    keepCursorEditable(document)
    return true
  },
}

async function isPassword(props: Readonly<CDocProtectProps>, password: string): Promise<boolean> {
  const { hashValue, saltValue: salt = '', spinCount: rounds = 0, hashAlgorithm, legacyAlgorithm } = props
  if (hashValue === undefined) return true
  const name = hashAlgorithm === undefined ? legacyAlgorithms.get(legacyAlgorithm) : hashAlgorithmName(hashAlgorithm)
  if (name === undefined) return false
  const hashed = hashAlgorithm === undefined ? documentPasswordKey(password) : password
  return passwordMatches({ password: hashed, salt, spinCount: rounds, algorithm: name }, hashValue)
}

registerCommands(WordEditor, 'none', protectionCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof protectionCommands> {}
}
