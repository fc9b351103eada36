/*
 * Makes a key pair and a short-lived certificate signed with its own key, so that a local server
 * can speak TLS without a certificate authority.
 */
import { generateKeyPair, randomBytes } from 'node:crypto';
import { promisify } from 'node:util';

const DAY_MS = 86_400_000;

/** A fresh self-signed certificate for this machine's loopback address, with its key, both in PEM. */
export async function makeCertificate(): Promise<{ cert: string; key: string }> {
  // `node-forge` is loaded only when a certificate is wanted, while Node makes the RSA keys
  // alongside.
  const [{ default: forge }, { publicKey, privateKey }] = await Promise.all([
    import('node-forge'),
    promisify(generateKeyPair)('rsa', {
      modulusLength: 2048,
      publicKeyEncoding: { type: 'spki', format: 'pem' },
      privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
    }),
  ]);
  const name = [{ name: 'commonName', value: 'Kelvora stand-in' }];
  const certificate = forge.pki.createCertificate();
  certificate.publicKey = forge.pki.publicKeyFromPem(publicKey);
  // A serial number is a signed integer, and the leading 01 keeps it positive whatever the random
  // bytes are.
  certificate.serialNumber = `01${randomBytes(8).toString('hex')}`;
  // Starting a day back allows for a clock that runs behind.
  certificate.validity.notBefore = new Date(Date.now() - DAY_MS);
  certificate.validity.notAfter = new Date(Date.now() + 30 * DAY_MS);
  certificate.setSubject(name);
  // The issuer equals the subject, as a self-signed certificate requires.
  certificate.setIssuer(name);
  // Clients compare the host with this entry, so the certificate fits connections by IP address,
  // not by name.
  certificate.setExtensions([{ name: 'subjectAltName', altNames: [{ type: 7, ip: '127.0.0.1' }] }]);
  certificate.sign(forge.pki.privateKeyFromPem(privateKey), forge.md.sha256.create());
  return { cert: forge.pki.certificateToPem(certificate), key: privateKey };
}
