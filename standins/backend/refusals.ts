import { Refusal } from '../http';

/** The REST interface's error codes with the status that each comes under. */
const STATUS_OF_CODE = {
  '21000': 400,
  '22007': 400,
  '22P02': 400,
  '23502': 400,
  '23503': 409,
  '23505': 409,
  '23514': 400,
  '42501': 403,
  '42703': 400,
  '42P10': 400,
  P0001: 400,
  PGRST100: 400,
  PGRST102: 400,
  PGRST106: 406,
  PGRST108: 400,
  PGRST116: 406,
  PGRST117: 405,
  PGRST200: 400,
  PGRST202: 404,
  PGRST204: 400,
  PGRST205: 404,
  PGRST301: 401,
  PGRST303: 401,
};

export function restError(code: keyof typeof STATUS_OF_CODE, message: string, details: string | null = null): Refusal {
  return new Refusal({ status: STATUS_OF_CODE[code], body: { code, details, hint: null, message } });
}

/** Nobody signed in is asked to do so (401); somebody signed in is simply not allowed (403). */
export function notAllowed(userId: string | null, message: string): Refusal {
  const { answer } = restError('42501', message);
  return new Refusal(userId ? answer : { ...answer, status: 401 });
}

export function authError(status: number, code: string, message: string): Refusal {
  return new Refusal({ status, body: { code: status, error_code: code, msg: message } });
}
