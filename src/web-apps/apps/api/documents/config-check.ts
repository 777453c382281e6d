/** Checks the configuration of an editor, and fills in missing document settings. */

import type { EditorConfig } from './editor-config'
import { acceptedFileTypes, documentTypes, isFixedLayout } from './file-types'

const KEY_DIGITS = 20

/**
 * Checks a configuration and completes its document section. If it is invalid, this tells the user why and returns
 * false. A configuration without a document is valid.
 */
export function checkConfig(config: EditorConfig): boolean {
  const { document, editorConfig = {} } = config
  if (!document) return true

  const missing = [
    ...(document.url ? [] : ['document.url']),
    ...(document.fileType || config.documentType ? [] : ['document.fileType or documentType']),
  ]
  if (missing.length > 0) {
    // Only the names are logged, because the values include the access token.
    console.error(`Missing in the config object: ${missing.join(', ')}`)
    return refuse('One or more required parameter for the config object is not set')
  }

  if (config.documentType) {
    if (/^(text|spreadsheet|presentation)$/.test(config.documentType)) {
      console.warn(
        'The "documentType" parameter for the config object must take one of the values word/cell/slide/pdf/diagram.',
      )
    }
    const type = documentTypes.get(config.documentType.toLowerCase())
    if (!type) return refuseParameter('documentType', 'is invalid')
    document.fileType ||= type.fileType
  }

  const fileType = document.fileType?.toLowerCase() ?? ''
  const kind = acceptedFileTypes.get(fileType)
  if (!kind) return refuseParameter('document.fileType', 'is invalid')
  document.fileType = fileType
  config.documentType ||= kind
  if (isFixedLayout(fileType)) editorConfig.canUseHistory = false

  document.title ||= `Unnamed.${fileType}`
  document.key ??= randomKey()
  if (typeof document.key !== 'string') return refuseParameter('document.key', 'must be string')

  if (typeof editorConfig.user?.id === 'number') {
    console.warn('The "id" parameter for the editorConfig.user object must be a string.')
    editorConfig.user.id = String(editorConfig.user.id)
  }

  document.token = config.token
  return true
}

function refuse(text: string): false {
  window.alert(text)
  return false
}

function refuseParameter(name: string, fault: string): false {
  return refuse(`The "${name}" parameter for the config object ${fault}. Please correct it.`)
}

function randomKey(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(KEY_DIGITS / 2))
  return Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
}
