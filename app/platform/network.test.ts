/*
 * Runs joinSystemNetwork against local servers and checks which requests reach the proxy. The
 * proxy notes each request line and refuses it, so the far request fails by design, while the near
 * ones must go past it.
 */
import http from 'node:http';
import { serveHttp, serveTcp } from '@tests/support/localServers';
import { expect, it } from 'vitest';
import { createHttpService } from '../services/http';
import { joinSystemNetwork } from './network';

// Older Node versions lack the function, and useProxy then has nothing to set.
it.skipIf(!('setGlobalProxyFromEnv' in http))("asks the system's proxy for what is far away alone", async () => {
  const asked: string[] = [];
  const proxy = await serveTcp((socket) =>
    socket.once('data', (request) => {
      asked.push(String(request).split(' HTTP')[0]!);
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    }),
  );
  const near = await serveHttp((_, response) => response.end());
  const warnings: unknown[] = [];
  const env = { HTTPS_PROXY: `http://127.0.0.1:${proxy}` };
  joinSystemNetwork({ platform: 'linux', home: '', env }, (error) => warnings.push(error));

  const { calls } = createHttpService();
  const ask = (id: string, url: string) => calls['http:start'](id, { url, method: 'GET', headers: [] });
  await expect(ask('far', 'https://backend.invalid/')).rejects.toThrow();
  expect((await ask('near', near)).status).toBe(200);
  // This fails because the near server speaks no TLS; the list below shows that the proxy was not
  // asked.
  await expect(ask('encrypted', near.replace('http', 'https'))).rejects.toThrow();
  expect(asked).toEqual(['CONNECT backend.invalid:443']);
  expect(warnings).toEqual([]);
});
