const curve = { name: 'ECDSA', namedCurve: 'P-256' }
const half = 32

/** Whether the owner of the key has signed these bytes. Key (SPKI) and signature come as base64. */
export async function isSigned(bytes: ArrayBuffer, signature: string, publicKey: string): Promise<boolean> {
  try {
    const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), curve, false, ['verify'])
    return await crypto.subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, plainSignature(fromBase64(signature)), bytes)
  } catch {
    return false
  }
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text.replace(/\s/g, '')), (character) => character.charCodeAt(0))
}

/** Tools like openssl write both numbers with their lengths; browsers want them side by side. */
function plainSignature(signature: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  if (signature.length === 2 * half) return signature
  const plain = new Uint8Array(2 * half)
  let at = 2
  for (const end of [half, 2 * half]) {
    const length = signature[at + 1] ?? 0
    const number = signature.subarray(at + 2, at + 2 + length).slice(-half)
    plain.set(number, end - number.length)
    at += 2 + length
  }
  return plain
}
