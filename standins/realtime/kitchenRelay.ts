/*
 * Relays kitchen messages between connected devices and decides who may take part. A client has to
 * send `kds:join` first, which checks its token and company and puts it into the room of its
 * company and outlet; the other events work only for members. Each change of a room's members or
 * their details is told to the whole room. Delivery of messages goes through `RelayRules.carry`,
 * so the owner of the relay can delay or lose them, while presence goes out directly.
 */
import type { Accounts } from '../backend/accounts';
import type { Records } from '../backend/records';
import { asObject, asText, type Json, type JsonObject } from '../http';

export type RelayRefusal = 'auth_required' | 'kds_not_enabled' | 'kds_unavailable';

/** One connection, as far as the relay needs it. */
export interface RelayClient {
  emit(event: 'kds:msg' | 'kds:presence', payload: JsonObject): unknown;
}

interface RelayRules {
  objectionTo(join: JsonObject): RelayRefusal | undefined;
  /** Carries a message: at once, late or never. */
  carry(deliver: () => void): void;
}

/**
 * What a device may change after it has joined. Its id and kind stay as they were at the join,
 * since messages are addressed and signed with them.
 */
const ANNOUNCED = ['name', 'stations', 'lan'];
const SHOWN = ['deviceId', 'kind', 'appVersion', ...ANNOUNCED];

const pick = (record: JsonObject, names: string[]) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.includes(name)));

/** The token must be of one of the company's accounts, and the company must have the kitchen display. */
export function objectionToJoin(common: Records, accounts: Accounts, join: JsonObject): RelayRefusal | undefined {
  // An unknown token and a user of another company get the same refusal, before the company's own
  // setting is looked at.
  const bearer = accounts.identify(asText(join.accessToken));
  const id = asText(join.companyId);
  if (bearer.state !== 'user' || !common.first('user_companies', { user_id: bearer.userId, company_id: id })) {
    return 'auth_required';
  }
  return common.first('companies', { id })?.is_enabled_kds ? undefined : 'kds_not_enabled';
}

/** Passes kitchen messages between the devices that joined for the same company and outlet. It keeps none. */
export class KitchenRelay {
  /**
   * Keyed by connection, so a client is in one room at most.
   */
  private readonly members = new Map<RelayClient, { room: string; device: JsonObject }>();

  constructor(private readonly rules: RelayRules) {}

  /** Gives the reply. */
  receive(client: RelayClient, event: string, payload: Json | undefined): JsonObject {
    const body = asObject(payload);
    if (event === 'kds:join') return this.join(client, body);
    const member = this.members.get(client);
    if (!member) return { ok: false };
    if (event === 'kds:devices') return { ok: true, devices: this.devicesIn(member.room) };
    if (event === 'kds:announce') {
      // Changes the stored device in place; names that the body lacks keep their value.
      Object.assign(member.device, pick(body, ANNOUNCED));
      this.tellPresence(member.room);
      return { ok: true };
    }
    // `from` comes last, so it replaces one that the sender put into the body.
    const envelope = { ...body, from: pick(member.device, ['deviceId', 'kind']) };
    const addressees = this.membersOf(member.room).filter(
      ([other, { device }]) => other !== client && (body.to === '*' || body.to === device.deviceId),
    );
    for (const [other] of addressees) this.rules.carry(() => other.emit('kds:msg', envelope));
    // True when there was somebody to address, even if `carry` then loses the message.
    return { ok: addressees.length > 0 };
  }

  leave(client: RelayClient): void {
    const member = this.members.get(client);
    // Removed before the room is told, so that the one who left is neither listed nor notified.
    this.members.delete(client);
    if (member) this.tellPresence(member.room);
  }

  private join(client: RelayClient, record: JsonObject): JsonObject {
    // The old membership ends before the check, so a refused join leaves the client in no room.
    this.leave(client);
    const error = this.rules.objectionTo(record);
    if (error) return { ok: false, error };
    const room = `${asText(record.companyId)}|${asText(record.outletId)}`;
    this.members.set(client, { room, device: pick(record, SHOWN) });
    // The newcomer is a member by now and gets this notice too, ahead of its reply.
    this.tellPresence(room);
    return { ok: true, devices: this.devicesIn(room) };
  }

  private membersOf(room: string) {
    return [...this.members].filter(([, member]) => member.room === room);
  }

  private devicesIn(room: string): JsonObject[] {
    return this.membersOf(room).map(([, { device }]) => ({ ...device }));
  }

  private tellPresence(room: string): void {
    const devices = this.devicesIn(room);
    for (const [client] of this.membersOf(room)) client.emit('kds:presence', { devices });
  }
}
