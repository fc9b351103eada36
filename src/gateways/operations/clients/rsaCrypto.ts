/** The browser has neither the older padding of encrypted keys nor a reader for PKCS#1 keys. Large, so loaded at first use. */
const loadForge = async () => (await import('node-forge')).default;
type Forge = Awaited<ReturnType<typeof loadForge>>;

const HASHES = ['sha1', 'sha256', 'sha384', 'sha512'] as const;

/**
 * Names match regardless of case but only without a hyphen: 'SHA256' finds sha256, while 'SHA-256'
 * throws. Undefined means SHA-256; an empty string is no default and throws.
 */
function hasher(forge: Forge, hash = 'SHA256') {
  const name = HASHES.find((known) => known === hash.toLowerCase());
  if (!name) throw new Error(`Unsupported hash: ${hash}`);
  return forge.md[name].create();
}

/**
 * Returns the hash object still open, because sign finishes it itself, whereas verify needs the
 * finished bytes. Text is hashed as UTF-8.
 */
const digest = (forge: Forge, data: string, hash?: string) => hasher(forge, hash).update(data, 'utf8');

type Scheme = 'RSAES-PKCS1-V1_5' | 'RSA-OAEP';

async function encipher(text: string, publicKey: string, scheme: Scheme, hash?: string): Promise<string> {
  const forge = await loadForge();
  const key = forge.pki.publicKeyFromPem(publicKey);
  // Forge takes strings with one character per byte, so the text becomes UTF-8 first. The md
  // option matters to OAEP alone.
  return btoa(key.encrypt(forge.util.encodeUtf8(text), scheme, { md: hasher(forge, hash) }));
}

async function decipher(cipherText: string, privateKey: string, scheme: Scheme, hash?: string): Promise<string> {
  const forge = await loadForge();
  const key = forge.pki.privateKeyFromPem(privateKey);
  // Undoes encipher from the outside in: Base64, RSA, UTF-8. Scheme and hash must be the ones used
  // there.
  return forge.util.decodeUtf8(key.decrypt(atob(cipherText), scheme, { md: hasher(forge, hash) }));
}

const encryptPKCS1v15 = (text: string, publicKey: string) => encipher(text, publicKey, 'RSAES-PKCS1-V1_5');
const decryptPKCS1v15 = (text: string, privateKey: string) => decipher(text, privateKey, 'RSAES-PKCS1-V1_5');

/** Keys are PEM texts, PKCS#1 or PKCS#8; signatures and cipher texts are Base64. */
export const RsaCrypto = {
  async signPKCS1v15(data: string, hash: string | undefined, privateKey: string): Promise<string> {
    const forge = await loadForge();
    return btoa(forge.pki.privateKeyFromPem(privateKey).sign(digest(forge, data, hash)));
  },
  async verifyPKCS1v15(signature: string, data: string, hash: string | undefined, publicKey: string) {
    const forge = await loadForge();
    const key = forge.pki.publicKeyFromPem(publicKey);
    // Computed before the try, so an unsupported hash or unreadable key throws and does not pass
    // for a wrong signature, which gives false.
    const expected = digest(forge, data, hash).digest().bytes();
    try {
      return key.verify(expected, atob(signature));
    } catch {
      // Another key's signature does not even unpad.
      return false;
    }
  },
  encryptPKCS1v15,
  decryptPKCS1v15,
  encrypt: encryptPKCS1v15,
  decrypt: decryptPKCS1v15,
  encryptOAEP: (text: string, _label: unknown, hash: string | undefined, publicKey: string) =>
    encipher(text, publicKey, 'RSA-OAEP', hash),
  decryptOAEP: (text: string, _label: unknown, hash: string | undefined, privateKey: string) =>
    decipher(text, privateKey, 'RSA-OAEP', hash),
};
