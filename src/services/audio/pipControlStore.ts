import { create } from "zustand";
import { PIPControlStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { type PIPControlState, pipControlService } from "./pipControlService";

export const usePIPControlState = create<PIPControlState>()(() => pipControlService.state);

export const isPIPActive = ({ status }: PIPControlState): boolean =>
  status === PIPControlStatusEnum.ACTIVE;

const actions = {
  setupPIP: () => pipControlService.setup(),
  cleanupPIP: () => pipControlService.cleanup(),
  enterPictureInPicture: () => pipControlService.enterPictureInPicture(),
  exitPictureInPicture: () => pipControlService.exitPictureInPicture(),
};

export const usePIPControlActions = () => actions;
