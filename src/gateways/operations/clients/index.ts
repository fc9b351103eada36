/*
 * Maps every gateway to the client that serves it; both YeahPay gateways share one client, the
 * others have their own.
 */
import type { Gateway } from '../../rules/gateways';
import { fiuu } from './fiuu';
import { midtrans } from './midtrans';
import type { GatewayClient } from './requests';
import { revenueMonster } from './revenueMonster';
import { yeahPay } from './yeahPay';

export const CLIENTS: Record<Gateway, GatewayClient> = {
  revenueMonster,
  fiuu,
  yeahPayCard: yeahPay,
  yeahPayNow: yeahPay,
  midtrans,
};
