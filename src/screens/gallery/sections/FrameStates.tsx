/*
 * Lets the gallery flip the store values that decide which screens and header parts appear. Each
 * switch is described by a fact that pairs a reader of the store with a maker of the matching
 * action. A row reads its position from the store and dispatches on toggle, so it also follows
 * changes made elsewhere and keeps no copy of its own. The facts come in two lists, one for the
 * frame and one for the headers.
 */
import type { UnknownAction } from '@reduxjs/toolkit';
import { SettingSwitchRow } from '@/components/rows';
import {
  ENABLE_QUICK_SERVICE_MODE,
  ENABLE_TESTING_MODE,
  isOutletSignedIn,
  LOGIN_USER,
  LOGOUT_OUTLET,
  LOGOUT_USER,
  type RootState,
  SET_KDS_DEVICE_MODE,
  SET_NEW_LOGIN,
  useAppDispatch,
  useAppSelector,
} from '@/core/store';
import { pretendSignIn } from '../pretendedSignIn';
import { Specimen } from '../Specimen';

interface Fact {
  title: string;
  description: string;
  /**
   * Handed to useAppSelector as it is, so it has to be a pure function of the state. Because it
   * returns a boolean, the selector asks for a new render only when the answer flips.
   */
  holds(state: RootState): boolean;
  /**
   * Receives the wanted position, not a request to toggle, and only builds the action; FactRow
   * dispatches it.
   */
  set(isOn: boolean): UnknownAction;
}

const FRAME_FACTS: Fact[] = [
  {
    title: 'Outlet signed in',
    description: 'Only in the store: the back end knows nothing of it.',
    holds: ({ outletAuth }) => isOutletSignedIn(outletAuth),
    set: (isOn) => (isOn ? pretendSignIn() : LOGOUT_OUTLET()),
  },
  {
    title: 'Operator signed in',
    description: 'With the outlet, this leads to the tabs.',
    // Both parts must be non-empty. The token '0' written below passes, since a non-empty string
    // is truthy in JavaScript even when it reads as zero.
    holds: ({ userAuth }) => Boolean(userAuth.userName && userAuth.userToken),
    set: (isOn) => (isOn ? LOGIN_USER({ userName: 'Gallery', userToken: '0' }) : LOGOUT_USER()),
  },
  {
    title: 'First sync due',
    description: 'Comes before the tabs and the kitchen board.',
    holds: ({ outletAuth }) => outletAuth.newLogin,
    set: (newLogin) => SET_NEW_LOGIN({ newLogin }),
  },
  {
    title: 'Kitchen mode',
    description: 'The ticket board; needs the outlet but no operator.',
    // Any mode other than 'kds' shows as off, and switching off writes 'pos'.
    holds: ({ kds }) => kds.deviceMode === 'kds',
    set: (isOn) => SET_KDS_DEVICE_MODE(isOn ? 'kds' : 'pos'),
  },
];

const HEADER_FACTS: Fact[] = [
  {
    title: 'Testing mode',
    description: 'A badge in every header.',
    holds: ({ generalSetting }) => generalSetting.isEnabled_testingMode,
    set: (isOn) => ENABLE_TESTING_MODE({ isEnabled_testingMode: isOn }),
  },
  {
    title: 'Quick service',
    description: 'The open-orders pill on the item screen.',
    holds: ({ generalSetting }) => generalSetting.isEnabled_quickServiceMode,
    set: (isOn) => ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: isOn }),
  },
];

/**
 * A component per fact, so that each row calls useAppSelector once and the order of hooks holds
 * whatever the length of the list.
 */
function FactRow({ title, description, holds, set }: Fact) {
  const dispatch = useAppDispatch();
  const isOn = useAppSelector(holds);
  return (
    <SettingSwitchRow title={title} description={description} isSwitchOn={isOn} onToggle={(on) => dispatch(set(on))} />
  );
}

/**
 * Titles double as React keys, so they must differ within one list.
 */
function Facts({ title, facts }: { title: string; facts: Fact[] }) {
  return (
    <Specimen title={title} layout="list">
      {facts.map((fact) => (
        <FactRow key={fact.title} {...fact} />
      ))}
    </Specimen>
  );
}

export const FrameStates = () => (
  <Facts title="What chooses the screens; leave the gallery to see them" facts={FRAME_FACTS} />
);
/**
 * Rendered by the Headers section, below the headers that these switches change.
 */
export const HeaderStates = () => <Facts title="What the header shows" facts={HEADER_FACTS} />;
