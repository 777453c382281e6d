/*
 * Checks how a host's configuration is completed, tidied and validated. The functions change the
 * object they are given, so the tests compare that same object afterwards. `alert` and the console
 * are mocked, so a refused configuration can be judged by its message.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkConfig } from './config-check'
import { type EditorConfig, defaultConfig, fillDefaults, setCapabilityFlags, tidyConfig } from './editor-config'

const alert = vi.fn()

beforeEach(() => {
  vi.stubGlobal('window', { alert })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  // The mock is shared by all tests, and the last one expects exactly one call per case.
  alert.mockClear()
})

test('adds default values to the given sections without replacing anything', () => {
  // The empty `lang` and the false `about` must survive, because only undefined fields are filled.
  const config: EditorConfig = { type: 'mobile', editorConfig: { lang: '', customization: { about: false } } }
  fillDefaults(config, defaultConfig)
  expect(config).toEqual({
    type: 'mobile',
    width: '100%',
    height: '100%',
    editorConfig: { lang: '', canCoAuthoring: true, customization: { about: false, feedback: false } },
  })

  const bare: EditorConfig = {}
  fillDefaults(bare, defaultConfig)
  // The defaults were cloned into `bare`, so flags written to its section must not reach
  // `defaultConfig` and later configurations.
  setCapabilityFlags(bare.editorConfig ?? {}, { onRequestRename() {} })
  expect(bare.editorConfig).toMatchObject({ canRename: true, canRequestClose: false })
  expect(defaultConfig.editorConfig).not.toHaveProperty('canRename')
})

test('removes invalid sections and converts numbers to texts', () => {
  // Parsing JSON gets wrong types past the compiler. Null, 0 and "x" stand where objects belong
  // and are removed, while 5 and 7 become '5' and '7'.
  const faulty = '{"type":5,"events":null,"document":{"url":7,"permissions":0},"editorConfig":{"customization":"x"}}'
  const config: EditorConfig = JSON.parse(faulty)
  tidyConfig(config)
  expect(config).toEqual({ type: '5', document: { url: '7' }, editorConfig: {} })
})

test('derives missing document settings from the others', () => {
  const config: EditorConfig = {
    documentType: 'cell',
    token: 'signed',
    document: { url: 'a' },
    editorConfig: { user: { id: 42 } },
  }
  expect(checkConfig(config)).toBe(true)
  expect(config.document).toEqual({
    url: 'a',
    fileType: 'xlsx',
    title: 'Unnamed.xlsx',
    key: expect.stringMatching(/^[0-9a-f]{20}$/),
    token: 'signed',
  })
  expect(config.editorConfig?.user?.id).toBe('42')

  // The document type follows from the file type here, whatever its case: 'DOCX' becomes 'docx',
  // which gives 'word'.
  const shouted: EditorConfig = { document: { url: 'a', fileType: 'DOCX' } }
  expect(checkConfig(shouted)).toBe(true)
  expect(shouted).toMatchObject({ documentType: 'word', document: { fileType: 'docx' } })
})

// 'constructor' is a name that plain objects inherit, so a lookup in an object instead of a map
// could wrongly accept it.
test.each<[fault: string, EditorConfig]>([
  ['One or more required parameter', { documentType: 'word', document: {} }],
  ['One or more required parameter', { document: { url: 'a' } }],
  ['"documentType" parameter', { documentType: 'constructor', document: { url: 'a', fileType: 'docx' } }],
  ['"document.fileType" parameter', { document: { url: 'a', fileType: 'xlsy' } }],
  ['"document.key" parameter', { document: JSON.parse('{"url":"a","fileType":"docx","key":7}') }],
])('shows a message about %s and refuses the configuration %j', (fault, config) => {
  // The token is added to every case to prove that the logged errors don't reveal it.
  expect(checkConfig({ ...config, token: 'secret' })).toBe(false)
  expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(fault))
  expect(JSON.stringify(vi.mocked(console.error).mock.calls)).not.toContain('secret')
})
