/** Returns a new random identifier without braces, such as "3F2504E0-4F89-41D3-9A0C-0305E82C3301". */
export function createGuid(): string {
  // crypto.randomUUID is missing on pages that are loaded over plain HTTP.
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  const hex = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-').toUpperCase()
}
