import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { randomDigits } from '@/core/random';
import { fieldReducers } from '../fieldReducers';

export type KdsRole = 'prep' | 'expo' | 'pickup';

/** A kitchen screen that this terminal sends tickets to. */
export interface KdsDestination {
  kdsId: string;
  name: string;
  ip: string;
  port: number;
  token: string;
  role: KdsRole;
  /** The kitchen-printer ids it shows. */
  logicalNames: string[];
  /** Empty means all. */
  orderTypes: string[];
  alsoPrint: boolean;
  /** After how long an undelivered ticket goes to paper; 0 for never. */
  fallbackSeconds: number;
  pairedAt: string;
  /** It has shown that it knows the token, so one that cannot is another. */
  provesItself?: boolean;
  /** The address at which staff vouched for a screen that is too old for that. */
  trustedAt?: string;
}

/** A terminal that is paired with this kitchen screen. */
export interface KdsPeer {
  posDeviceId: string;
  name: string;
  token: string;
  pairedAt: string;
  lastSeen: string;
  lastIp: string;
}

export interface KdsStationSettings {
  name: string;
  logicalNames: string[];
  role: KdsRole;
  bumpMode: 'one_step' | 'two_step';
  warnMinutes: number;
  lateMinutes: number;
  /** 0 for automatic. */
  columns: number;
  autoClearMinutes: number;
  sound: boolean;
  showReceiptNo: boolean;
  bumpBar?: boolean;
}

export const DEFAULT_KDS_STATION: KdsStationSettings = {
  name: 'Kitchen',
  logicalNames: [],
  role: 'prep',
  bumpMode: 'one_step',
  warnMinutes: 8,
  lateMinutes: 15,
  columns: 0,
  autoClearMinutes: 2,
  sound: true,
  showReceiptNo: true,
};

type PeerSighting = Pick<KdsPeer, 'posDeviceId' | 'lastSeen'> & Partial<Pick<KdsPeer, 'lastIp' | 'name'>>;

interface Kds {
  deviceId: string;
  deviceMode: 'pos' | 'kds';
  destinations: KdsDestination[];
  station: KdsStationSettings;
  peers: KdsPeer[];
  /** What a terminal must present to pair with this screen. */
  pairCode: string;
  readyAlerts: boolean;
  /** The back end's time stamp of the station settings last taken from it or saved to it. */
  remoteSettingsAt: string;
}

const initialState: Kds = {
  deviceId: '',
  deviceMode: 'pos',
  destinations: [],
  station: DEFAULT_KDS_STATION,
  peers: [],
  pairCode: '',
  readyAlerts: true,
  remoteSettingsAt: '',
};

const { setValue } = fieldReducers(initialState);

const newDeviceId = () => `dev-${Date.now().toString(36)}${randomDigits(8, 36)}`;
const newPairCode = () => randomDigits(6);

export const kdsSlice = createSlice({
  name: 'kds',
  initialState,
  reducers: {
    ENSURE_KDS_IDENTITY: {
      prepare: () => ({ payload: { deviceId: newDeviceId(), pairCode: newPairCode() } }),
      reducer(state, { payload }: PayloadAction<Pick<Kds, 'deviceId' | 'pairCode'>>) {
        state.deviceId ||= payload.deviceId;
        state.pairCode ||= payload.pairCode;
        state.station.role ||= DEFAULT_KDS_STATION.role;
      },
    },
    REGENERATE_KDS_PAIR_CODE: {
      prepare: () => ({ payload: newPairCode() }),
      reducer(state, { payload }: PayloadAction<string>) {
        state.pairCode = payload;
        state.peers = [];
      },
    },
    SET_KDS_DEVICE_MODE: setValue('deviceMode'),
    SET_KDS_READY_ALERTS: setValue('readyAlerts'),

    UPSERT_KDS_DESTINATION({ destinations }, { payload }: PayloadAction<KdsDestination>) {
      const index = destinations.findIndex(({ kdsId }) => kdsId === payload.kdsId);
      destinations[index >= 0 ? index : destinations.length] = payload;
    },
    UPDATE_KDS_DESTINATION(
      { destinations },
      { payload }: PayloadAction<{ kdsId: string; changes: Partial<KdsDestination> }>,
    ) {
      const destination = destinations.find(({ kdsId }) => kdsId === payload.kdsId);
      if (destination) Object.assign(destination, payload.changes);
    },
    REMOVE_KDS_DESTINATION(state, { payload }: PayloadAction<KdsDestination['kdsId']>) {
      state.destinations = state.destinations.filter(({ kdsId }) => kdsId !== payload);
    },

    SET_KDS_STATION({ station }, { payload }: PayloadAction<Partial<KdsStationSettings>>) {
      Object.assign(station, payload);
    },
    APPLY_REMOTE_KDS_STATION(
      state,
      { payload }: PayloadAction<{ settings: Partial<KdsStationSettings>; updatedAt: string }>,
    ) {
      Object.assign(state.station, payload.settings);
      state.remoteSettingsAt = payload.updatedAt;
    },

    ADD_KDS_PEER(state, { payload }: PayloadAction<KdsPeer>) {
      state.peers = [...state.peers.filter(({ posDeviceId }) => posDeviceId !== payload.posDeviceId), payload];
    },
    TOUCH_KDS_PEER({ peers }, { payload }: PayloadAction<PeerSighting>) {
      const peer = peers.find(({ posDeviceId }) => posDeviceId === payload.posDeviceId);
      if (!peer) return;
      peer.lastSeen = payload.lastSeen;
      peer.lastIp = payload.lastIp || peer.lastIp;
      peer.name = payload.name || peer.name;
    },
  },
});

export const {
  ENSURE_KDS_IDENTITY,
  REGENERATE_KDS_PAIR_CODE,
  SET_KDS_DEVICE_MODE,
  SET_KDS_READY_ALERTS,
  UPSERT_KDS_DESTINATION,
  UPDATE_KDS_DESTINATION,
  REMOVE_KDS_DESTINATION,
  SET_KDS_STATION,
  APPLY_REMOTE_KDS_STATION,
  ADD_KDS_PEER,
  TOUCH_KDS_PEER,
} = kdsSlice.actions;
