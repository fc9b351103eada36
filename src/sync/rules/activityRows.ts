/**
 * Builds snake_case rows for an app session and for an activity log entry out of camelCase input.
 * Both rows begin with the same normalised id columns, where blank text becomes null and a missing
 * surface becomes the default, and then add what is their own. The same columns, joined, also
 * serve as a key that tells one context from another.
 */
export const DEFAULT_ACTIVITY_SURFACE = 'pos_app';

type Text = string | null | undefined;

/** Who is working where. */
interface ActivityIds {
  authUserId?: Text;
  companyId?: Text;
  outletId?: Text;
  operatorId?: Text;
  /** The part of the application, such as "outlet_auth". */
  surface?: Text;
  metadata?: object;
}

export interface ActivityContext extends ActivityIds {
  deviceInfo?: object;
  networkInfo?: object;
}

export interface ActivityEvent extends ActivityIds {
  /** Without one, the current session. */
  sessionId?: Text;
  eventCategory: string;
  eventAction: string;
  severity?: 'info' | 'warning' | 'error';
  message?: string;
  errorCode?: string;
}

/**
 * `||` and not `??`: "  " trims to "", which has to become null as well.
 */
export const trimToNull = (text: Text): string | null => text?.trim() || null;

function idColumns(ids: ActivityIds) {
  return {
    auth_user_id: trimToNull(ids.authUserId),
    company_id: trimToNull(ids.companyId),
    outlet_id: trimToNull(ids.outletId),
    operator_id: trimToNull(ids.operatorId),
    surface: trimToNull(ids.surface) ?? DEFAULT_ACTIVITY_SURFACE,
  };
}

/**
 * Works on the normalised columns, so that " c1 " and "c1" as company alone both give
 * ":c1:::pos_app". Device, network and metadata do not count.
 */
export function activityContextKey(context: ActivityIds): string {
  return Object.values(idColumns(context)).join(':');
}

export function toAppSessionRow(context: ActivityContext, ownDevice: object, appVersion: string) {
  return {
    ...idColumns(context),
    device_info: context.deviceInfo ?? ownDevice,
    app_info: { appVersion, surface: DEFAULT_ACTIVITY_SURFACE },
    network_info: context.networkInfo ?? {},
    metadata: context.metadata ?? {},
  };
}

export function toActivityLogRow(event: ActivityEvent, currentSessionId: string | null) {
  return {
    ...idColumns(event),
    session_id: trimToNull(event.sessionId) ?? currentSessionId,
    event_category: event.eventCategory,
    event_action: event.eventAction,
    severity: event.severity ?? 'info',
    message: event.message ?? '',
    metadata: event.metadata ?? {},
    error_code: event.errorCode ?? '',
  };
}
