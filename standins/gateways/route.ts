import type { Services } from '../backend/routes';
import type { Call } from '../http';
import type { Ledger } from './ledger';

export interface Scene extends Services {
  ledger: Ledger;
  address: string;
}

/** Gives the JSON reply, or undefined when the path is not this gateway's. Refusals stand in the reply. */
export type GatewayRoute = (call: Call, scene: Scene) => object | Promise<object> | undefined;

export const basicCredentials = ({ headers }: Call) =>
  Buffer.from(headers.authorization?.replace(/^Basic /, '') ?? '', 'base64')
    .toString()
    .split(':');

export const pictureAddress = ({ address }: Scene, paymentId: string) => `${address}/code?id=${paymentId}`;
