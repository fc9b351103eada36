/*
 * Signs in with a made-up outlet account, and recognises that account by its token.
 */
import { LOGIN_OUTLET, type RootState } from '@/core/store';

const ACCOUNT = { outletName: 'gallery@example.com', outletToken: 'gallery' };

export const pretendSignIn = () => LOGIN_OUTLET(ACCOUNT);
export const isPretendedSignIn = ({ outletAuth }: RootState) => outletAuth.outletToken === ACCOUNT.outletToken;
